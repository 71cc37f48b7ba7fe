import { Injectable } from '@angular/core';
import { NEVER } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Context, PictureData } from '#lib/config-forms/definitions/context';

/** A browser has no gallery: nothing is ever picked. Nothing calls it yet. */
@Injectable({ providedIn: 'root' })
export class ImagePickerService {
  imagePicker(_mode: 'single' | 'multiple', _context: Context): Observable<PictureData> {
    return NEVER;
  }
}
