/*
 * Wraps a value so that Angular skips its own sanitizing where the view binds it. Nothing is
 * checked or changed here, so whoever uses the pipe has to know where the value comes from.
 */
import { inject, Pipe } from '@angular/core';
import type { PipeTransform } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import type { SafeValue } from '@angular/platform-browser';

/** Marks a value as trusted content of a kind, so that the view takes it as it is. */
@Pipe({ name: 'safe' })
export class SafePipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);

  transform(value: string, kind: string): SafeValue {
    // The kind must fit the place of the binding: Angular refuses, for example, a value wrapped as
    // html where it needs a resource address.
    switch (kind) {
      case 'html':
        return this.sanitizer.bypassSecurityTrustHtml(value);
      case 'style':
        return this.sanitizer.bypassSecurityTrustStyle(value);
      case 'script':
        return this.sanitizer.bypassSecurityTrustScript(value);
      case 'url':
        return this.sanitizer.bypassSecurityTrustUrl(value);
      case 'resourceUrl':
        return this.sanitizer.bypassSecurityTrustResourceUrl(value);
      default:
        // An unknown kind, such as a misspelt one, fails instead of passing the bare value on.
        throw new Error(`Invalid safe type specified: ${kind}`);
    }
  }
}
