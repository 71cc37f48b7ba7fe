import { build } from 'esbuild';
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { signPackage } from '../src/app/packages/code-package.ts';

const root = join(import.meta.dirname, '..');

/** A code package as it is published. */
export interface PackedLibrary {
  versionId: string;
  text: string;
}

/** Makes one signed file of the library as the configuration "package" built it, with its lazy parts. */
export async function packLibrary(versionName: string, privateKey: string): Promise<PackedLibrary> {
  const { projects } = JSON.parse(await readFile(join(root, 'angular.json'), 'utf8'));
  const { outputFiles } = await build({
    entryPoints: [join(root, 'dist/package/main.js')],
    bundle: true,
    format: 'cjs',
    minify: true,
    write: false,
    external: projects.phone.architect.build.configurations.package.externalDependencies,
  });
  const library = outputFiles[0].text.replaceAll('__jsCodeVersion__', versionName);
  const versionId = createHash('sha256').update(library).digest('hex').slice(0, 16);
  const code = library.replaceAll('__jsCodeVersionId__', versionId);
  const text = await signPackage({ versionId, code }, Buffer.from(privateKey, 'base64'));
  return { versionId, text };
}
