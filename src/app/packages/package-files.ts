import { readInstallation } from '#lib/shared/environment/installation';
import { platform } from '#platform';
import { openPackage } from './code-package';
import type { CodePackage } from './code-package';
import { PackageFailure } from './package-failure';

const FOLDER = 'code-store/';

/** The code packages that the phone keeps, and those that came with it. It gives only what passes the check. */
export class PackageFiles {
  /** What was checked last is what runs next. */
  private static checked?: { path: string; codePackage: Promise<CodePackage> };

  /** Fails for ids that can't be the name of a file. */
  static getPath(versionId: string): string {
    if (!/^[\w.-]+$/.test(versionId)) {
      throw new Error(`A code version can't have the id ${versionId}`);
    }
    return `${FOLDER}code-version-${versionId}.js`;
  }

  /** Whether there is such a package, and whole. */
  static async has(path: string): Promise<boolean> {
    if (isKept(path) && !platform.files.exists(path)) {
      return false;
    }
    try {
      await this.read(path);
      return true;
    } catch (failure) {
      console.error(`The code package ${path} is not usable`, failure);
      return false;
    }
  }

  static read(path: string): Promise<CodePackage> {
    if (this.checked?.path !== path) {
      const reading = { path, codePackage: readAndCheck(path) };
      this.checked = reading;
      reading.codePackage.catch(() => {
        if (this.checked === reading) {
          this.checked = undefined;
        }
      });
    }
    return this.checked.codePackage;
  }

  /** Keeps a package that passes the check, in place of a damaged one. */
  static async write(path: string, text: string): Promise<void> {
    const codePackage = await check(path, text).catch((failure: unknown) => {
      throw new PackageFailure('code_package_refused', failure);
    });
    const newFile = `${path}.new`;
    await platform.files.write(newFile, new Blob([text]));
    await platform.files.remove(path);
    await platform.files.rename(newFile, path);
    this.checked = { path, codePackage: Promise.resolve(codePackage) };
  }
}

function isKept(path: string): boolean {
  return path.startsWith(FOLDER);
}

async function readAndCheck(path: string): Promise<CodePackage> {
  const file = isKept(path) ? await platform.files.read(path) : await fetch(path);
  return check(path, (await file?.text()) ?? '');
}

async function check(path: string, text: string): Promise<CodePackage> {
  const { packageKey } = readInstallation();
  if (!packageKey) {
    throw new Error('This installation has no key to check code packages with');
  }
  const codePackage = await openPackage(text, packageKey);
  // An old package must not pass for a new one.
  if (isKept(path) && PackageFiles.getPath(codePackage.versionId) !== path) {
    throw new Error(`${path} holds the version ${codePackage.versionId}`);
  }
  return codePackage;
}
