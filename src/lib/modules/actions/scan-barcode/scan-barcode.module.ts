/*
 * Registers the scan action under the name that its `className` returns, and passes
 * `captureOnDemand('code')` along with it.
 */
import { NgModule } from '@angular/core';
import { captureOnDemand } from '#lib/actions/capture/capture-on-demand';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { ScanBarcode } from './scan-barcode.action';

@NgModule({ providers: [provideAction('ScanBarcode', ScanBarcode, captureOnDemand('code'))] })
export class ScanBarcodeModule {}
