import type { ProjectConfiguration } from '#lib/documents/config-document';
import type { Assets } from './assets.ts';
import { findFaults } from './file-faults.ts';
import { collectNames, readPropertiesOfKinds } from './known-names.ts';
import type { ProjectFiles } from './project-files.ts';

/** Looks through the files of projects for whoever edits them. */
export class ProjectReview {
  private readonly files: ProjectFiles;
  private readonly assets: Assets;
  private readonly kinds = readPropertiesOfKinds();
  private readonly told = new Map<string, string>();

  constructor(files: ProjectFiles, assets: Assets) {
    this.files = files;
    this.assets = assets;
  }

  /** Answers each fault with its file and line. The terminal tells them once. */
  async findFaults(code: string): Promise<string[]> {
    const project = await this.files.read(code);
    if (!project) {
      // It was made in the designer, and has no files.
      return [];
    }
    const assets = await this.assets.list(code);
    const names = {
      ...collectNames(JSON.parse(project.document) as ProjectConfiguration),
      kinds: this.kinds,
      routes: project.pages,
      files: assets.map(({ assetName }) => assetName),
    };
    const files = await this.files.writtenFiles(code, project.pages);
    const faults = files.flatMap((file) => findFaults(file, names));
    const text = faults.join('\n');
    if (text && text !== this.told.get(code)) {
      console.warn(`\n${text}`);
    }
    this.told.set(code, text);
    return faults;
  }
}
