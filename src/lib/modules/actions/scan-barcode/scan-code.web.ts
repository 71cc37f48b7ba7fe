/*
 * Opens a dialog in place of the phone's scanner and turns its result into barcode data. The
 * dialog's code is fetched first, then the dialog opens with an example value, and what it closes
 * with becomes the text.
 */
import { concatMap, from, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { fetchDialog } from '#lib/actions/capture/fetch-dialog';
import type { BarcodeData } from '#lib/config-forms/definitions/context';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { ScanSettings } from './scan-settings';
import type { ScanDialogData } from './scan-dialog.component';

/** Emits what stands in the dialog when it closes; no text when the user gave up. */
export function scanCode(_settings: ScanSettings): Observable<BarcodeData> {
  const translateService = StaticServiceAccessor.getService('translateService');
  const overlayService = StaticServiceAccessor.getService('matDialog');
  return from(fetchDialog(() => import('./scan-dialog.component'))).pipe(
    concatMap(
      ({ ScanDialogComponent }) =>
        overlayService.open<ScanDialogData, string>(ScanDialogComponent, {
          data: { defaultValue: `example_${Date.now()}` },
          label: translateService.instant('Indiquer la valeur scannée'),
          width: '360px',
        }).closed,
    ),
    map((text) => {
      console.log('RESULT', text);
      // The format is fixed, whatever was read or typed. A missing text still goes on as a result:
      // `ScanBarcode` then stores it but does not join the visit.
      return { text, format: 'QR_CODE' };
    }),
  );
}
