/*
 * Starts the application: settles the environment, stores the installation data, then builds the
 * shell. A fetched environment file wins as a whole over what the last start stored, and a failure
 * in any step ends in showStartFailure.
 */
import { ENVIRONMENT_SETTING } from '#lib/shared/environment/build-environment';
import type { StoredEnvironment } from '#lib/shared/environment/build-environment';
import { readInstallation, storeInstallation } from '#lib/shared/environment/installation';
import type { EnvironmentFile } from '#lib/shared/environment/installation';
import { showStartFailure } from '#lib/base/start-failure';
import { platform } from '#platform';
import { buildShell } from './app.module';
import { environment } from '../environments/environment';
import { versionCode } from '../environments/version-code';

/** Answers nothing without a connection, or where there is no such file beside the page. */
async function fetchEnvironment(): Promise<EnvironmentFile | undefined> {
  try {
    const answer = await fetch('environment.json');
    return answer.ok ? ((await answer.json()) as EnvironmentFile) : undefined;
  } catch (error) {
    console.warn('environment.json cannot be read', error);
    return undefined;
  }
}

/** What the last start found. */
function readStoredEnvironment(): Partial<EnvironmentFile> {
  // A first start has no such setting; "{}" then leaves only the installation.
  const stored = platform.settings.get(ENVIRONMENT_SETTING) ?? '{}';
  const { environment: known } = JSON.parse(stored) as Partial<StoredEnvironment>;
  return { ...known, installation: readInstallation() };
}

async function start(): Promise<void> {
  // The stored settings are read only after this line, once the platform has started.
  const [fetched] = await Promise.all([fetchEnvironment(), platform.start()]);
  const { installation, ...known } = fetched ?? readStoredEnvironment();
  // Changes the shared object in place, so modules that imported it see the new values. It has to
  // happen before the shell is built.
  Object.assign(environment, known);
  storeInstallation({ ...installation, versionCode });
  await buildShell();
}

start().catch(showStartFailure);
