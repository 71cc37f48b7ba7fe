import { defer, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { reportCapture } from '#lib/actions/capture/report-capture';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { scanCode } from '#variant/actions/scan-barcode/scan-code';

/** Reads a printed code, and leaves it to the actions that follow. A browser ignores both settings. */
@DefinitionExtends('Action')
export class ScanBarcode extends Action {
  /** Whether the scanner begins with its light on. */
  @InheritableProperty(false)
  torchOn!: boolean;

  /** An expression: while it holds, a page with a text field takes the place of the scanner. */
  @InheritableProperty()
  evalMobileTestMode!: string | null;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const scan = defer(() => scanCode(this)).pipe(tap((code) => (context.barcodeData = code)));
    return reportCapture(this, scan, 'data');
  }

  override get className(): string {
    return 'ScanBarcode';
  }
}
