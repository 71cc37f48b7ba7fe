import type { ApiHeaderEntry, StoredApiHeader, StoredPiece } from '#lib/documents/config-document';

/** The headers of every request to the project's back end. */
export class ApiHeader {
  headers: ApiHeaderEntry[];
  /** The name of a header that carries basic credentials; none when empty. */
  authenticationKey: string;

  constructor(decodedObject: Partial<StoredApiHeader> = {}) {
    this.headers = decodedObject.headers || [];
    this.authenticationKey = decodedObject.authenticationKey || '';
  }

  getAttributes(): StoredPiece<StoredApiHeader> {
    return {
      class: 'ApiHeader',
      object: { headers: this.headers, authenticationKey: this.authenticationKey },
    };
  }
}
