import { Pipe } from '@angular/core';
import type { PipeTransform } from '@angular/core';

/** The character of a code, such as "0xef073" of an icon font. */
@Pipe({ name: 'fromCharCode' })
export class FromCharCode implements PipeTransform {
  transform(code: string | number): string {
    return String.fromCharCode(Number(code));
  }
}
