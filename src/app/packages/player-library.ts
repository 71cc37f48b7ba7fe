import { Utils } from '../utils';
import { PackageFiles } from './package-files';

/** Stands in place of a package's path for the library that the application carries. */
export const CARRIED_LIBRARY = 'carried';

/** The modules of a library by their names. */
type Modules = Record<string, Record<string, unknown>>;

/** The player library that runs: one for the whole process, which restarts don't end. */
export class PlayerLibrary {
  private static running?: { path: string; modules: Modules };

  /** Fetches what ran last, and what every package needs, while it is still open which one runs. */
  static prepare(): void {
    const last = choosePath().then((path) =>
      path === CARRIED_LIBRARY ? null : PackageFiles.read(path),
    );
    // What fails here is read again when it is needed.
    Promise.all([import('./shared-libraries'), last]).catch(() => undefined);
  }

  /** Runs the library that the code loading mode asks for, unless it runs already. */
  static async load(): Promise<void> {
    const path = await choosePath();
    if (path !== this.running?.path) {
      this.running = { path, modules: await run(path) };
    }
  }

  /** Whether the code loading mode has a library that runs without the server. */
  static async canRun(): Promise<boolean> {
    try {
      const path = await choosePath();
      return path === CARRIED_LIBRARY || (await PackageFiles.has(path));
    } catch {
      return false;
    }
  }

  static getModule(name: string): Record<string, unknown> {
    const module = this.running?.modules[name];
    if (!module) {
      throw new Error(
        `There is no module ${name}: the code package must be built with named modules`,
      );
    }
    return module;
  }
}

async function choosePath(): Promise<string> {
  const mode = Utils.getCodeLoadingMode();
  const path = Utils.runsPackages(mode) ? Utils.getJSCodeUrl(mode) : undefined;
  const isThere = path && (mode !== 'webLoadingDebug' || (await PackageFiles.has(path)));
  return isThere ? path : CARRIED_LIBRARY;
}

async function run(path: string): Promise<Modules> {
  if (path === CARRIED_LIBRARY) {
    return (await import('#lib/base/player-library.phone')).modules as Modules;
  }
  const [{ SHARED_LIBRARIES }, { code }] = await Promise.all([
    import('./shared-libraries'),
    PackageFiles.read(path),
  ]);
  const require = (name: string): unknown => {
    if (!Object.hasOwn(SHARED_LIBRARIES, name)) {
      throw new Error(`This application has no library ${name}`);
    }
    return SHARED_LIBRARIES[name];
  };
  const module = { exports: {} as { modules: Modules } };
  const start = new Function('module', 'exports', 'require', `${code}\n//# sourceURL=${path}`);
  start(module, module.exports, require);
  return module.exports.modules;
}
