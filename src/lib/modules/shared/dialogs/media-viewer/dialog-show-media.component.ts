import { ChangeDetectionStrategy, Component, SecurityContext, inject } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import type { MediaAddress, MediaAddresses } from '#lib/storage/files/media-value';

/** Shows a picture or a video in a dialog of the browser. */
@Component({
  selector: 'app-dialog-show-media-cmp',
  imports: [TranslatePipe],
  templateUrl: './media-viewer.html',
  styleUrl: './dialog-show-media.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogShowMediaComponent {
  url = '';
  type?: 'picture' | 'video';

  private readonly overlayRef = inject<OverlayRef<{ media: MediaAddresses }>>(OverlayRef);
  private readonly sanitizer = inject(DomSanitizer);

  constructor() {
    const { thumb, video } = this.overlayRef.data.media;
    const picture = this.toText(this.overlayRef.data.media.picture);
    // A picture on a server may be out of reach. Those that the browser keeps have its address in theirs.
    if (picture && (picture.startsWith('blob:') || !picture.includes('http'))) {
      this.show('picture', picture);
    } else if (thumb) {
      this.show('picture', thumb);
    } else if (video) {
      this.show('video', video);
    } else if (picture) {
      this.show('picture', picture);
    }
  }

  close(): void {
    this.overlayRef.close();
  }

  private show(type: 'picture' | 'video', address: MediaAddress): void {
    this.type = type;
    this.url = this.toText(address);
  }

  private toText(address: MediaAddress = ''): string {
    return this.sanitizer.sanitize(SecurityContext.URL, address) ?? '';
  }
}
