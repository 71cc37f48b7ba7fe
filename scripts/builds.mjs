import { existsSync, readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './steps.mjs';

const sources = [
  'src',
  'package.json',
  'package-lock.json',
  'angular.json',
  'tsconfig.json',
  'tsconfig.phone.json',
  'tsconfig.web.json',
  'tsconfig.worker.json',
];

/** Whether a build is newer than everything it is made from. */
export function isBuilt(name) {
  // The package has no page of its own.
  const result = join(root, 'dist', name, name === 'package' ? 'main.js' : 'index.html');
  return existsSync(result) && newest(sources.map((path) => join(root, path))) < modified(result);
}

/** The time of the last change. That of a folder itself tells of files that went. */
function newest(paths) {
  return Math.max(
    ...paths.map((path) => {
      const isFolder = statSync(path).isDirectory();
      const content = isFolder ? readdirSync(path).map((name) => join(path, name)) : [];
      return Math.max(modified(path), newest(content));
    }),
  );
}

function modified(path) {
  return statSync(path).mtimeMs;
}
