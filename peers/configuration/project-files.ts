import { readdir, readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import type {
  GlobalValue,
  StoredDatabaseManager,
  StoredGlobalConfig,
  StoredPiece,
} from '#lib/documents/config-document';
import { parseFile, unreadable } from './parse-file.ts';

/** The settings of one tag of a project. */
export interface TagSettings {
  /** In a value, "{server}" stands for the address under which a player reached this server. */
  globalValues?: GlobalValue[];
  databaseInstanceName?: string;
  /** The branch whose newest version the tag delivers; "master" when absent. */
  branch?: string;
}

/** `project.json` of a project's folder. */
export interface ProjectFile {
  name: string;
  tags: Record<string, TagSettings>;
  /** Branches that are there from the start. Each follows "master" until something is pushed to it. */
  branches?: string[];
  /** The pages in their stored order, each a file of the folder `pages/`. */
  pages: string[];
  /** Who reaches the project's back end: everybody, or its users, and everybody the rows of some tables. */
  backEnd?: { needsUser: boolean; openTables?: string[] };
}

export interface Project extends ProjectFile {
  code: string;
  /** The configuration document as JSON text: what the player receives, members in file order. */
  document: string;
}

/** Reads projects from readable files: one folder each, named after the project code. */
export class ProjectFiles {
  private readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  async codes(): Promise<string[]> {
    const entries = await readdir(this.folder, { withFileTypes: true });
    return entries.filter((entry) => entry.isDirectory()).map((entry) => entry.name);
  }

  /** Reads a project afresh, so that an edited file counts at the next load. */
  async read(code: string): Promise<Project | null> {
    const project = await this.settings(code);
    if (!project) {
      return null;
    }
    const [globalConfig, tests, translations, css, assets, globalCss, ...pages] = await Promise.all(
      [
        this.json<StoredPiece<StoredGlobalConfig>>(code, 'global-config.json'),
        this.json(code, 'tests.json'),
        this.json(code, 'translations.json'),
        this.json(code, 'css.json'),
        this.json(code, 'assets.json'),
        this.text(code, 'global.css').catch(() => ''),
        ...project.pages.map((page) => this.json(code, 'pages', `${page}.json`)),
      ],
    );
    const { web = '', android = '', ios = '' } = globalConfig.object.globalCss ?? {};
    globalConfig.object.globalCss = {
      web: globalCss + web,
      android: globalCss + android,
      ios: globalCss + ios,
    };
    const document = JSON.stringify({ globalConfig, pages, tests, translations, css, assets });
    return { ...project, code, document };
  }

  /** The texts of the files that are written by hand, with those of the pages of these routes. */
  writtenFiles(code: string, routes: readonly string[]): Promise<{ name: string; text: string }[]> {
    const paths = [
      'global-config.json',
      'css.json',
      'assets.json',
      'documents.json',
      ...routes.map((route) => `pages/${route}.json`),
    ];
    return Promise.all(
      paths.map(async (path) => ({
        name: `${code}/${path}`,
        // Not every project has documents.
        text: await this.text(code, path).catch(() => '{}'),
      })),
    );
  }

  /** Empty for a project without a folder. */
  async assetNames(code: string): Promise<string[]> {
    const hasFolder = (await this.codes()).includes(code);
    return hasFolder ? readdir(join(this.folder, code, 'assets')).catch(() => []) : [];
  }

  /** Only `project.json` of a project. */
  async settings(code: string): Promise<ProjectFile | null> {
    const isKnown = (await this.codes()).includes(code);
    return isKnown ? this.json<ProjectFile>(code, 'project.json') : null;
  }

  /** The schema of a project's database, or null when there is no such project. */
  async schema(code: string): Promise<StoredDatabaseManager | null> {
    if (!(await this.codes()).includes(code)) {
      return null;
    }
    const settings = await this.json<StoredPiece<StoredGlobalConfig>>(code, 'global-config.json');
    return settings.object.databaseManager?.object ?? {};
  }

  /**
   * What the tables of the project's back end hold from the start: `documents.json`, if there is one.
   * The day on which they are filled stands there as "{today}".
   */
  async documents(code: string): Promise<Record<string, Record<string, unknown>[]>> {
    const isKnown = (await this.codes()).includes(code);
    const text = isKnown ? await this.text(code, 'documents.json').catch(() => '{}') : '{}';
    const today = new Date().toLocaleDateString('sv');
    return parseFile(`${code}/documents.json`, text.replaceAll('{today}', today));
  }

  /** The content of an asset, or null when the project has no such file. */
  async asset(code: string, name: string): Promise<Uint8Array | null> {
    const isKnown = (await this.assetNames(code)).includes(name);
    return isKnown ? readFile(join(this.folder, code, 'assets', name)) : null;
  }

  /** The style classes of an older project, which stood beside its configuration: `older-css.json`. */
  async olderStyles(code: string): Promise<unknown> {
    const isKnown = (await this.codes()).includes(code);
    const text = isKnown && (await this.text(code, 'older-css.json').catch(() => null));
    return text ? JSON.parse(text) : undefined;
  }

  /** The files of an older project that its pages name as such, by their paths in `older-assets/`. */
  async olderAssetNames(code: string): Promise<string[]> {
    const isKnown = (await this.codes()).includes(code);
    const folder = join(this.folder, code, 'older-assets');
    const options = { recursive: true, withFileTypes: true } as const;
    const entries = isKnown ? await readdir(folder, options).catch(() => []) : [];
    return entries
      .filter((entry) => entry.isFile())
      .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll(sep, '/'));
  }

  async olderAsset(code: string, name: string): Promise<Uint8Array | null> {
    const isKnown = (await this.olderAssetNames(code)).includes(name);
    return isKnown ? readFile(join(this.folder, code, 'older-assets', name)) : null;
  }

  private async json<Content = unknown>(code: string, ...path: string[]): Promise<Content> {
    const name = [code, ...path].join('/');
    const text = await this.text(code, ...path).catch((error: Error) => {
      throw unreadable(`${name} can't be read: ${error.message}`);
    });
    return parseFile(name, text);
  }

  /** Some editors begin a file with a mark of its byte order. */
  private async text(code: string, ...path: string[]): Promise<string> {
    const text = await readFile(join(this.folder, code, ...path), 'utf8');
    return text.replace(/^\uFEFF/, '');
  }
}
