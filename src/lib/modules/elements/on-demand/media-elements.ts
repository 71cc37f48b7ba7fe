// What takes, scans and plays travels in one file.
export { FormBarcodeComponent } from '#lib/elements/barcode-question/form-barcode.component';
export { VideoComponent } from '#lib/elements/video/video.component';
export { FormMediaComponent } from '#variant/elements/media-question/form-media.component';
