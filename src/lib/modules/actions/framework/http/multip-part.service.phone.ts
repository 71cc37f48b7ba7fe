import { Injectable } from '@angular/core';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { UploadPart } from '#platform';
import { MultipPartCommon } from './multip-part.service.common';

/** Turns documents into lists of parts, whose files the phone reads when it sends them. */
@Injectable({ providedIn: 'root' })
export class MultipPartService extends MultipPartCommon<string> {
  prepareMultipartPost(document: DocumentRecord): UploadPart[] {
    return this.getParts(document).map((part) =>
      'file' in part ? { name: part.name, mimeType: part.mimeType, filename: part.file } : part,
    );
  }
}
