import { defer, finalize, share, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { reportCapture } from '#lib/actions/capture/report-capture';
import { joinVisit } from '#lib/actions/framework/visit';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { BarcodeData, Context } from '#lib/config-forms/definitions/context';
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

  /** The scan under way. A button that is pressed twice opens one scanner, which serves both runs. */
  private scan?: Observable<BarcodeData>;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const scan = defer(
      () =>
        (this.scan ??= scanCode(this).pipe(
          finalize(() => (this.scan = undefined)),
          share(),
        )),
    );
    const takeCode = (code: BarcodeData) => {
      context.barcodeData = code;
      if (code.text) {
        // The scanner may have been a page of its own.
        joinVisit(context);
      }
    };
    return reportCapture(this, scan.pipe(tap(takeCode)), 'data');
  }

  override get className(): string {
    return 'ScanBarcode';
  }
}
