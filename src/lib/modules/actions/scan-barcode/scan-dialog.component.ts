import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CameraViewComponent } from '#lib/actions/capture/camera-view.component';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { InitialFocusDirective } from '#lib/shared/directives/initial-focus.directive';
import { TIMERS } from '#lib/shared/timers';
import type { ScannedCode } from '#platform';

export interface ScanDialogData {
  defaultValue: string;
}

/** Reads a code with the camera of a browser, or takes what the user types. */
@Component({
  selector: 'app-scan-dialog',
  imports: [CameraViewComponent, InitialFocusDirective, TranslatePipe],
  templateUrl: './scan-dialog.component.html',
  styleUrl: './scan-dialog.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScanDialogComponent {
  protected readonly overlayRef = inject<OverlayRef<ScanDialogData, string>>(OverlayRef);
  protected value = this.overlayRef.data.defaultValue;

  protected close(): void {
    this.overlayRef.close(this.value);
  }

  /** Lets the user read the code before the dialog hands it over. */
  protected showCode({ text }: ScannedCode): void {
    this.value = text;
    setTimeout(() => this.close(), TIMERS.scannedCode);
  }
}
