/*
 * Offers content for another try after the service could not share it directly. The content comes
 * from the overlay's data and stays the same while the dialog is open, so it can be shared or
 * copied repeatedly.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { OnDestroy } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { platform } from '#platform';
import type { SharedContent } from '#platform';

export interface ShareDialogData {
  title: string;
  content: SharedContent;
}

/** Shows what is ready to be shared. Without a sheet of the phone, the user can take it along himself. */
@Component({
  selector: 'app-share-dialog',
  imports: [TranslatePipe],
  templateUrl: './share-dialog.component.phone.html',
  styleUrl: './share-dialog.component.phone.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ShareDialogComponent implements OnDestroy {
  protected readonly overlayRef = inject<OverlayRef<ShareDialogData>>(OverlayRef);
  protected readonly content = this.overlayRef.data.content;
  /**
   * The service puts at most one file into the content, so the first is the whole of it.
   */
  protected readonly picture = this.content.files?.[0];
  /**
   * The URL keeps the file in memory until it is revoked, which `ngOnDestroy` does.
   */
  protected readonly pictureUrl = this.picture && URL.createObjectURL(this.picture);
  /**
   * Asked once, when the dialog is created.
   */
  protected readonly hasSheet = platform.sharing.canShare(this.content);
  protected isCopied = false;

  ngOnDestroy(): void {
    if (this.pictureUrl) {
      URL.revokeObjectURL(this.pictureUrl);
    }
  }

  protected async share(): Promise<void> {
    // When the sheet does not take the content, the dialog stays open for one more press.
    if (await platform.sharing.share(this.content)) {
      this.overlayRef.close();
    }
  }

  protected async copy(): Promise<void> {
    await navigator.clipboard.writeText(this.content.text ?? '');
    // Reached only after the clipboard has accepted the text; a refused write leaves the flag as
    // it was.
    this.isCopied = true;
  }
}
