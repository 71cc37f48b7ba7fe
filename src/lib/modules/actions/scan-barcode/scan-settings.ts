/** What a scan looks at on a phone. */
export interface ScanSettings {
  torchOn: boolean;
  evalMobileTestMode: string | null;
}
