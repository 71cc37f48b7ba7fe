/*
 * Answers for a browser with fixed application values, text compression and Angular's sanitizer.
 * The dialog components and the snack bar are undefined until some other module sets them, so code
 * that uses them has to expect that.
 */
import { inject, Injectable } from '@angular/core';
import type { Type } from '@angular/core';
import type { MatSnackBar } from '@angular/material/snack-bar';
import { DomSanitizer } from '@angular/platform-browser';
import type { SafeResourceUrl } from '@angular/platform-browser';
import lzString from 'lz-string';
import { NsDependenciesCommon } from './ns-dependencies.common';

/** What the library asks of the browser. */
@Injectable({ providedIn: 'root' })
export class NsDependencies extends NsDependenciesCommon {
  /**
   * android is an object here and thus truthy, while ios is false. Its null members can be read
   * without failing.
   */
  static readonly application = {
    android: { foregroundActivity: null, context: null },
    ios: false,
  } as const;
  static readonly lzString: Pick<typeof lzString, 'compress' | 'decompress'> = lzString;

  // Set by the modules that bring them, most of them with the designer.
  static dialogShowMediaComponent?: Type<unknown>;
  static dialogConfirmComponent?: Type<unknown>;
  snackBar?: MatSnackBar;

  readonly sanitizer = inject(DomSanitizer);

  /**
   * Angular no longer checks the address after this, so the caller has to vouch for it.
   */
  override bypassSecurityTrustResourceUrl(address: string): SafeResourceUrl {
    return this.sanitizer.bypassSecurityTrustResourceUrl(address);
  }
}
