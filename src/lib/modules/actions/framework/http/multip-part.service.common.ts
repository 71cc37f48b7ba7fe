import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { MEDIA_PARTS } from '#lib/storage/files/media-value';
import type { MediaPart } from '#lib/storage/files/media-value';

interface TextPart {
  name: string;
  value: string;
}

/** The file is what the synchronisation put into the document: a path on a phone, else the content. */
interface FilePart<File> {
  name: string;
  mimeType: string;
  file: File;
}

export type DocumentPart<File> = TextPart | FilePart<File>;

/** Turns a document into the parts of a request, in the order of its fields. */
export abstract class MultipPartCommon<File> {
  protected getParts(document: DocumentRecord): DocumentPart<File>[] {
    const { bucketNameS3, pathFileS3 } = StaticConfig.globalConfigDecoded;
    const settings = [
      { name: 'bucketNameS3', value: bucketNameS3 },
      { name: 'path', value: pathFileS3 },
    ];
    return [
      ...Object.entries(document).flatMap(([name, value]) => this.getFieldParts(name, value)),
      ...settings.filter((part): part is TextPart => !!part.value),
    ];
  }

  private getFieldParts(name: string, value: unknown): DocumentPart<File>[] {
    if (Array.isArray(value)) {
      return this.getListParts(name, value);
    }
    const isSent = typeof value === 'string' || typeof value === 'number';
    return isSent ? [{ name, value: String(value) }] : [];
  }

  /** The files of the media in the list; a list without any is sent as one text. */
  private getListParts(
    name: string,
    entries: (Partial<Record<MediaPart, File>> | null)[],
  ): DocumentPart<File>[] {
    if (!entries.some((entry) => MEDIA_PARTS.some((part) => entry?.[part]))) {
      return [{ name, value: JSON.stringify(entries) }];
    }
    return entries.flatMap((entry, position) => {
      const { picture, thumb, video } = entry ?? {};
      const files = picture
        ? [
            { name: `${name}_${position}_picture`, mimeType: 'image/png', file: picture },
            { name: `${name}_${position}_thumb`, mimeType: 'image/png', file: thumb },
          ]
        : [{ name: `${name}_${position}_video`, mimeType: 'video/mp4', file: video }];
      return files.filter((part): part is FilePart<File> => !!part.file);
    });
  }
}
