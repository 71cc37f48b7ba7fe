import { zipSync } from 'fflate';
import { createHash } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import type { SentAsset, ServerAsset } from '#lib/documents/server-messages';
import { conflict } from '../failure.ts';
import type { ProjectFiles } from './project-files.ts';

/** What the designer lists of a stored file. */
type AssetEntry = Omit<ServerAsset, 'serverUr'>;

export interface NewAsset extends Omit<SentAsset, 'file'> {
  content: Uint8Array;
}

export interface AssetContent {
  content: Uint8Array;
  contentType?: string;
}

/** The media files of the projects: those in a project's folder, and those that designers sent. */
export class Assets {
  private readonly database: DatabaseSync;
  private readonly files: ProjectFiles;

  constructor(database: DatabaseSync, files: ProjectFiles) {
    this.database = database;
    this.files = files;
  }

  async list(code: string): Promise<AssetEntry[]> {
    const inFolder = await this.files.assetNames(code);
    const sent = this.database
      .prepare('SELECT id, name AS assetName FROM assets WHERE project_code = ? ORDER BY rowid')
      .all(code);
    return [
      ...inFolder.map((name) => ({ id: name, assetName: name })),
      ...sent.map((row) => ({ ...row }) as unknown as AssetEntry),
    ];
  }

  async read(code: string, name: string): Promise<AssetContent | null> {
    const row = this.database
      .prepare(
        'SELECT content, content_type AS contentType FROM assets WHERE project_code = ? AND name = ?',
      )
      .get(code, name);
    if (row) {
      return row as unknown as AssetContent;
    }
    const content = await this.files.asset(code, name);
    return content && { content };
  }

  /** Keeps a file under a name of its own, which players can join with others. */
  add(code: string, { id, content, contentType, extension }: NewAsset): void {
    const stem = createHash('sha256').update(id).digest('hex').slice(0, 20);
    const name = `${stem}.${extension.replace(/[^a-z0-9]/gi, '') || 'bin'}`;
    this.database
      .prepare('INSERT OR IGNORE INTO assets VALUES (?, ?, ?, ?, ?)')
      .run(code, name, id, contentType, content);
  }

  /** Keeps a copy of a file from an older project. Answers false when there is no such file. */
  async copyOlder(code: string, olderName: string, name: string): Promise<boolean> {
    const content = await this.files.olderAsset(code, olderName);
    if (content) {
      this.database
        .prepare('INSERT OR IGNORE INTO assets VALUES (?, ?, ?, ?, ?)')
        .run(code, name, name, '', content);
    }
    return !!content;
  }

  async remove(code: string, name: string): Promise<void> {
    if ((await this.files.assetNames(code)).includes(name)) {
      throw conflict(`${name} is kept in the project's folder`);
    }
    this.database.prepare('DELETE FROM assets WHERE project_code = ? AND name = ?').run(code, name);
  }

  /** Packs the files that a player names in one text, joined by "_", which names may hold too. */
  async pack(codes: string[], joinedNames: string): Promise<Uint8Array> {
    const archive: Record<string, Uint8Array> = {};
    for (const code of codes) {
      for (const { assetName } of await this.list(code)) {
        const asset =
          `_${joinedNames}_`.includes(`_${assetName}_`) && (await this.read(code, assetName));
        if (asset) {
          archive[assetName] ??= asset.content;
        }
      }
    }
    return zipSync(archive, { level: 0 });
  }
}
