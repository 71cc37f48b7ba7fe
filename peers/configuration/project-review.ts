import { findFaults, readPropertiesOfKinds } from './file-faults.ts';
import type { ProjectFiles } from './project-files.ts';

/** Looks through the files of projects for whoever edits them. */
export class ProjectReview {
  private readonly files: ProjectFiles;
  private readonly properties = readPropertiesOfKinds();
  private readonly told = new Map<string, string>();

  constructor(files: ProjectFiles) {
    this.files = files;
  }

  /** Answers each fault with its file and line. The terminal tells them once. */
  async findFaults(code: string): Promise<string[]> {
    const settings = await this.files.settings(code);
    if (!settings) {
      // It was made in the designer, and has no files.
      return [];
    }
    const routes = settings.pages;
    const { migrations, tables } = (await this.files.schema(code)) ?? {};
    const names = {
      properties: this.properties,
      routes,
      tables: [
        ...Object.keys(tables ?? {}),
        ...Object.values(migrations ?? {}).map(({ tableName = '' }) => tableName),
      ],
      ids: new Map<string, string>(),
    };
    const files = await this.files.writtenFiles(code, routes);
    const faults = files.flatMap((file) => findFaults(file, names));
    const text = faults.join('\n');
    if (text && text !== this.told.get(code)) {
      console.warn(`\n${text}`);
    }
    this.told.set(code, text);
    return faults;
  }
}
