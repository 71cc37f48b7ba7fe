/*
 * Holds the settings of a user pool between loading and saving. The constructor fills the gaps in
 * the stored values, and getAttributes gives back the pair of class and object from which
 * StaticDecoder can make the piece again.
 */
import type { StoredCognitoIdentity, StoredPiece } from '#lib/documents/config-document';

/** The identifiers of the project's cloud user pool; unused until all of them are set. */
export class CognitoIdentity {
  userPoolId: string;
  clientId: string;
  paranoia: number | null;
  identityPool: string;
  apiURL: string;
  region: string;

  constructor(decodedObject: Partial<StoredCognitoIdentity> = {}) {
    this.userPoolId = decodedObject.userPoolId || '';
    this.clientId = decodedObject.clientId || '';
    // A stored null becomes 0 too, so the field is null only if that is assigned later.
    this.paranoia = decodedObject.paranoia || 0;
    this.identityPool = decodedObject.identityPool || '';
    this.apiURL = decodedObject.apiURL || '';
    this.region = decodedObject.region || '';
  }

  getAttributes(): StoredPiece<StoredCognitoIdentity> {
    return {
      class: 'CognitoIdentity',
      object: {
        userPoolId: this.userPoolId,
        clientId: this.clientId,
        paranoia: this.paranoia,
        identityPool: this.identityPool,
        apiURL: this.apiURL,
        region: this.region,
      },
    };
  }
}
