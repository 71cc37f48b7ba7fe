import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import type { CameraUse, Picture, ScannedCode } from '#platform';
import { CameraViewComponent } from './camera-view.component';

export interface CameraPageData {
  use: CameraUse;
  isLit?: boolean;
}

/** What the user has taken, or why nothing could be taken. */
export interface Capture {
  picture?: Picture;
  video?: Blob;
  code?: ScannedCode;
  problem?: string;
}

/** The camera on the whole screen of a phone. Where there is none, a file can take its place. */
@Component({
  selector: 'app-camera-page',
  imports: [CameraViewComponent, TranslatePipe],
  templateUrl: './camera-page.component.html',
  styleUrl: './camera-page.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CameraPageComponent {
  protected readonly overlayRef = inject<OverlayRef<CameraPageData, Capture>>(OverlayRef);
  protected readonly use = this.overlayRef.data.use;
  protected problem?: string;
  protected foundText = '';
  protected hasNoCode = false;

  protected close(): void {
    this.overlayRef.close(this.problem ? { problem: this.problem } : undefined);
  }

  /** Lets the user read the code before the page is back. */
  protected showCode(code: ScannedCode): void {
    this.foundText = code.text;
    setTimeout(() => this.overlayRef.close({ code }), TIMERS.scannedCode);
  }

  protected async takeFile({ target }: Event): Promise<void> {
    const [file] = (target as HTMLInputElement).files ?? [];
    if (!file) {
      return;
    }
    if (this.use !== 'code') {
      this.overlayRef.close(this.use === 'picture' ? { picture: file } : { video: file });
      return;
    }
    const code = await platform.camera.readCode(file).catch(() => null);
    this.hasNoCode = !code;
    if (code) {
      this.showCode(code);
    }
  }
}
