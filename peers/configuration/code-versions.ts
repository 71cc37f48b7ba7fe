import { conflict } from '../failure.ts';

/** A build of the player library, as the designer lists it. */
export interface CodeVersion {
  id: string;
  version: string;
  name: string;
}

/** Which build of the player library a project needs, and where its packages are. */
export interface CodeVersionRecord {
  versionCodeId: string;
  versionCodeName: string;
  androidFile: string;
  iosFile: string;
  webFileConfig: string;
  webFileNoConfig: string;
}

// No packages are published yet: each build runs the library that it carries.
const carried: CodeVersion = { id: 'carried', version: '0', name: 'carried by the application' };

/** The builds of the player library that projects may run. */
export class CodeVersions {
  /** Never empty, since a project can't be made without one. */
  list(): CodeVersion[] {
    return [carried];
  }

  /** The version of that id, or the newest one. */
  record(_id?: string): CodeVersionRecord {
    return {
      versionCodeId: carried.id,
      versionCodeName: carried.name,
      androidFile: '',
      iosFile: '',
      webFileConfig: '',
      webFileNoConfig: '',
    };
  }

  remove(id: string): void {
    if (id === carried.id) {
      throw conflict('the version that applications carry stays');
    }
  }

  /** None of those that applications carry is one. */
  removeTestVersions(): void {}
}
