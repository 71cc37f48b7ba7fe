import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { ScanBarcode } from './scan-barcode.action';

@NgModule({ providers: [provideAction('ScanBarcode', ScanBarcode)] })
export class ScanBarcodeModule {}
