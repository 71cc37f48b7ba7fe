import type { DatabaseSync } from 'node:sqlite';
import type { CodeVersionRecord } from '#lib/documents/config-document';
import type { CodeVersion } from '#lib/documents/server-messages';
import { conflict, notFound } from '../failure.ts';

const carried: CodeVersion = { id: 'carried', version: '0', name: 'carried by the application' };

/** The builds of the player library that projects may run. */
export class CodeVersions {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  /** Newest first. Never empty, since a project can't be made without one. */
  list(): CodeVersion[] {
    const published = this.database
      .prepare('SELECT id, version, name FROM code_versions ORDER BY version DESC, rowid DESC')
      .all();
    return [...published.map((row) => ({ ...row }) as unknown as CodeVersion), carried];
  }

  /** The version of that id, or the newest one. */
  record(id?: string): CodeVersionRecord {
    const versions = this.list();
    const version = versions.find((each) => each.id === id) ?? versions[0];
    const file = version === carried ? '' : `js-code-version/package/${version.id}`;
    return {
      versionCodeId: version.id,
      versionCodeName: version.name,
      androidFile: file,
      iosFile: file,
      webFileConfig: '',
      webFileNoConfig: '',
    };
  }

  /** The text of a version's package. */
  read(id: string): string {
    const row = this.database.prepare('SELECT package FROM code_versions WHERE id = ?').get(id);
    if (!row) {
      throw notFound(`there is no code version ${id}`);
    }
    return String(row['package']);
  }

  publish({ id, version, name }: CodeVersion, text: string): void {
    this.database
      .prepare('INSERT OR REPLACE INTO code_versions VALUES (?, ?, ?, ?)')
      .run(id, version, name, text);
  }

  remove(id: string): void {
    if (id === carried.id) {
      throw conflict('the version that applications carry stays');
    }
    this.database.prepare('DELETE FROM code_versions WHERE id = ?').run(id);
  }

  /** Nobody publishes any: phones run all that is published. */
  removeTestVersions(): void {}
}
