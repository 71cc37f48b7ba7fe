import { zipSync } from 'fflate';
import type { ProjectFiles } from './project-files.ts';

/** Packs the assets that a player names in one text, joined by "_", which names may hold too. */
export async function packAssets(
  files: ProjectFiles,
  projectCode: string,
  joinedNames: string,
): Promise<Uint8Array> {
  const project = await files.read(projectCode);
  const known = assetNames(project?.document).filter((name) => joinedNames.includes(name));
  const archive: Record<string, Uint8Array> = {};
  for (const name of known) {
    const content = await files.asset(projectCode, name);
    if (content) {
      archive[name] = content;
    }
  }
  return zipSync(archive, { level: 0 });
}

function assetNames(document: string | undefined): string[] {
  const assets = document ? (JSON.parse(document).assets as { assetName: string }[]) : [];
  return assets.map((asset) => asset.assetName);
}
