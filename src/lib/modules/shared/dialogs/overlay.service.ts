import { ApplicationRef, DOCUMENT, Injectable, createComponent, inject } from '@angular/core';
import type { ComponentRef, Type } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { OverlayHistoryService } from './overlay-history.service';
import { OverlayRef } from './overlay-ref';
import { OverlayComponent } from './overlay.component';
import type { OverlayPlace } from './overlay.component';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    /** In a browser. */
    matDialog: OverlayService;
    /** On a phone. */
    modalDialogService: OverlayService;
  }
}

export interface OverlayOptions<Data> {
  /** The content finds it in its `OverlayRef`. */
  data: Data;
  /** What a screen reader calls the overlay. */
  label: string;
  place?: OverlayPlace;
  /** A length of style sheets. The content's own width when absent. */
  width?: string;
  /** Whether the user may leave it without an answer, which is the usual way. */
  isDismissable?: boolean;
  /** Whether it shows a part of the project, which the designer has in a frame. */
  isOfProject?: boolean;
}

/** Shows components over the page: modals, drawers and dialogs. */
@Injectable({ providedIn: 'root' })
export class OverlayService {
  private readonly application = inject(ApplicationRef);
  private readonly document = inject(DOCUMENT);
  private readonly history = inject(OverlayHistoryService);
  private readonly projectOverlays = new Set<ComponentRef<OverlayComponent>>();

  /** Answers when the content is on screen, and fails when it can't be made. */
  open<Data, Result = unknown>(
    content: Type<unknown>,
    {
      data,
      label,
      place = 'middle',
      width,
      isDismissable = true,
      isOfProject = false,
    }: OverlayOptions<Data>,
  ): OverlayRef<Data, Result> {
    const overlayRef = new OverlayRef<Data, Result>(data);
    const overlay = createComponent(OverlayComponent, {
      environmentInjector: this.application.injector,
    });
    const inputs = { content, overlayRef, label, place, width, isDismissable };
    Object.entries(inputs).forEach(([name, value]) => overlay.setInput(name, value));

    const element: HTMLElement = overlay.location.nativeElement;
    const pageChange = this.history.pageLeft.subscribe(() => overlayRef.close());
    overlay.onDestroy(() => {
      pageChange.unsubscribe();
      element.remove();
      this.projectOverlays.delete(overlay);
    });
    overlayRef.closed.subscribe(() => overlay.destroy());
    const frame = isOfProject ? this.document.getElementById('app-emulator') : null;
    (frame ?? this.document.body).append(element);
    try {
      overlay.changeDetectorRef.detectChanges();
    } catch (error) {
      overlay.destroy();
      throw error;
    }
    this.application.attachView(overlay.hostView);
    if (isOfProject) {
      this.projectOverlays.add(overlay);
    }
    if (Config.IS_WEB) {
      this.history.addStep();
    }
    return overlayRef;
  }

  /** Takes away what a project has open. What waits for an answer belongs to that project, and gets none. */
  leaveProject(): void {
    if (this.projectOverlays.size > 0) {
      this.projectOverlays.forEach((overlay) => overlay.destroy());
      StaticConfig.currentPageSpecial.next(null);
    }
  }
}
