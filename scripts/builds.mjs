import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './steps.mjs';

const sources = ['src', 'package-lock.json', 'angular.json', 'tsconfig.json', 'ngsw-config.json'];

/** Whether a build is newer than everything it is made from. */
export function isBuilt(name) {
  const page = join(root, 'dist', name, 'index.html');
  return existsSync(page) && newest(sources.map((path) => join(root, path))) < modified(page);
}

function newest(paths) {
  return Math.max(
    ...paths.map((path) => {
      const isFolder = statSync(path).isDirectory();
      return isFolder ? newest(readdirSync(path).map((name) => join(path, name))) : modified(path);
    }),
  );
}

function modified(path) {
  return statSync(path).mtimeMs;
}
