/*
 * Prepares content for the phone's share sheet and opens it. The action first turns a path into a
 * file with `loadPicture`, then hands file and text to `shareImageAndText`. Both ways of sharing
 * end in `share`, which falls back to a dialog with the same content when the sheet does not take
 * it.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { defer, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { platform } from '#platform';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import type { ShareDialogData } from './share-dialog.component.phone';

/**
 * Gives `getService('shareContentService')` its type. The browser's variant declares the same name
 * for its own class, so the methods that the action calls must exist in both.
 */
declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    shareContentService: ShareContentService;
  }
}

const DEFAULT_SUBJECT = 'How would you like to share this?';
const NAMES = 100_000;

/** Hands content to the other applications of the phone. */
@Injectable({ providedIn: 'root' })
export class ShareContentService {
  private readonly overlayService = inject(OverlayService);
  private readonly translateService = inject(TranslateService);

  /** Emits the picture of this path as a JPEG file with a name of its own, then ends. */
  loadPicture(path: string): Observable<File> {
    // Reading starts on subscription, and a failure to read or redraw becomes an error of the
    // stream.
    return defer(async () =>
      platform.pictures.redraw(await NsDependencies.imageSource.fromFile(path), {}),
    ).pipe(
      map((content) => {
        // The number runs from 0 to 99999: a random 0.5 gives `socialsharing50000.jpg`.
        const name = `socialsharing${Math.floor(Math.random() * NAMES)}.jpg`;
        return new File([content], name, { type: 'image/jpeg' });
      }),
    );
  }

  shareImageAndText(subject: string | null, picture?: File | string, text?: string): void {
    // Thrown at once, not through a promise, so the `map` in the action that calls this turns it
    // into an error of its stream.
    if (!picture && !text) {
      throw new Error('You need to share at least one element');
    }
    // Only a `File` can go to the sheet. With anything else the text goes alone, and must not be
    // empty.
    if (!(picture instanceof File)) {
      this.shareTextOnly(subject, text);
      return;
    }
    // Without a text the key is left out altogether, rather than set to an empty value.
    void this.share(subject, { ...(text && { text }), files: [picture] });
  }

  shareTextOnly(subject: string | null, text?: string): void {
    if (!text) {
      throw new Error('You need to give a text');
    }
    void this.share(subject, { text });
  }

  /** The sheet opens only soon after a press. When the content took longer, the user presses once more. */
  private async share(subject: string | null, content: ShareDialogData['content']): Promise<void> {
    if (await platform.sharing.share(content)) {
      return;
    }
    const { ShareDialogComponent } = await import('./share-dialog.component.phone');
    // An empty subject counts as none, too. Only the default is translated; a configured subject
    // is shown as it is.
    const title = subject || (this.translateService.instant(DEFAULT_SUBJECT) as string);
    this.overlayService.open<ShareDialogData>(ShareDialogComponent, {
      data: { title, content },
      label: title,
      width: '360px',
    });
  }
}
