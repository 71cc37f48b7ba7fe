/*
 * Puts the parts that the base class makes of a document into one form, in their order: texts as
 * strings, files as the Blobs that the document holds.
 */
import { Injectable } from '@angular/core';
import type { DocumentRecord } from '#lib/documents/document-types';
import { MultipPartCommon } from './multip-part.service.common';

/** Turns documents into form data. */
@Injectable({ providedIn: 'root' })
export class MultipPartService extends MultipPartCommon<Blob> {
  prepareMultipartPost(document: DocumentRecord): FormData {
    const body = new FormData();
    for (const part of this.getParts(document)) {
      body.append(part.name, 'file' in part ? part.file : part.value);
    }
    return body;
  }
}
