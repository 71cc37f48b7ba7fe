/*
 * Shows a text field whose content goes out as a `ScanDone` event when OK is pressed. The phone's
 * `scanCode` opens this page, waits for that event and takes its `scanValue` as the code.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

/** Stands in for the scanner of a phone during a test. */
@Component({
  selector: 'app-scan-page',
  template: `
    <label>
      Enter scan result (for test purpose)
      <input
        #field
        type="text"
        automationText="atScanResult"
        [value]="value"
        (input)="value = field.value"
      />
    </label>
    <button type="button" automationText="atScanOk" (click)="send()">OK</button>
  `,
  styleUrl: './scan-page.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ScanPageComponent {
  protected value = `example_${Date.now()}`;
  private readonly transferService = inject(TransferService);

  /**
   * Does not leave the page. A navigation before this event makes the waiting scan fail with
   * 'cancelled'.
   */
  protected send(): void {
    this.transferService.sendDynamicEvent({ type: 'ScanDone', data: { scanValue: this.value } });
  }
}
