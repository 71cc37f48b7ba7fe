import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';

/** The settings of one tag of a project. */
export interface ProjectTag {
  globalValues?: { key: string; value: string }[];
  databaseInstanceName?: string;
}

/** `project.json` of a project's folder. */
export interface ProjectFile {
  name: string;
  tags: Record<string, ProjectTag>;
  /** The pages in their stored order, each a file of the folder `pages/`. */
  pages: string[];
}

export interface Project extends ProjectFile {
  code: string;
  /** The configuration document as JSON text: what the player receives, members in file order. */
  document: string;
  commitId: string;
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
    if (!(await this.codes()).includes(code)) {
      return null;
    }
    const project = JSON.parse(await this.text(code, 'project.json')) as ProjectFile;
    const [globalConfig, tests, translations, css, assets, ...pages] = await Promise.all([
      this.text(code, 'global-config.json'),
      this.text(code, 'tests.json'),
      this.text(code, 'translations.json'),
      this.text(code, 'css.json'),
      this.text(code, 'assets.json'),
      ...project.pages.map((page) => this.text(code, 'pages', `${page}.json`)),
    ]);
    const document = JSON.stringify({
      globalConfig: JSON.parse(globalConfig),
      pages: pages.map((page) => JSON.parse(page)),
      tests: JSON.parse(tests),
      translations: JSON.parse(translations),
      css: JSON.parse(css),
      assets: JSON.parse(assets),
    });
    const commitId = createHash('sha256').update(document).digest('hex').slice(0, 16);
    return { ...project, code, document, commitId };
  }

  /** The content of an asset, or null when the project has no such file. */
  async asset(code: string, name: string): Promise<Uint8Array | null> {
    const files = await readdir(join(this.folder, code, 'assets')).catch((): string[] => []);
    return files.includes(name) ? readFile(join(this.folder, code, 'assets', name)) : null;
  }

  private text(code: string, ...path: string[]): Promise<string> {
    return readFile(join(this.folder, code, ...path), 'utf8');
  }
}
