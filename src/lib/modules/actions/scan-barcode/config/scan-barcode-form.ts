/*
 * Describes the designer form for a scan: whether the light is on from the start, and the
 * expression that decides about the test mode.
 */
import type { ScanBarcode } from '#lib/actions/scan-barcode/scan-barcode.action';
import { choice, code, formOf, line } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

export const scanBarcodeForm = formOf<ScanBarcode>({
  heading: 'ScanBarcode',
  below: [
    line(
      choice('torchOn', 'Torche alumée au lancement', YES_OR_NO),
      code('evalMobileTestMode', 'Mode test (eval)'),
    ),
  ],
});
