/*
 * Starts the application. The file beside the page is fetched while the platform starts, then the
 * shared environment object is filled and the shell is built on it. An error in these steps ends
 * in the start failure display.
 */
import {
  type BuildEnvironment,
  ENVIRONMENT_SETTING,
  type StoredEnvironment,
} from '#lib/base/build-environment';
import { showStartFailure } from '#lib/base/start-failure';
import { platform } from '#platform';
import { buildShell } from '../app/app.module';
import { environment } from '../environments/environment';

/** Answers nothing without a connection, or where there is no such file beside the page. */
async function fetchEnvironment(): Promise<BuildEnvironment | undefined> {
  try {
    const answer = await fetch('environment.json');
    return answer.ok ? ((await answer.json()) as BuildEnvironment) : undefined;
  } catch (error) {
    console.warn('environment.json cannot be read', error);
    return undefined;
  }
}

/** The environment of the last start. */
function readStoredEnvironment(): BuildEnvironment | undefined {
  const stored = platform.settings.get(ENVIRONMENT_SETTING);
  return stored === null ? undefined : (JSON.parse(stored) as StoredEnvironment).environment;
}

async function start(): Promise<void> {
  const [fetched] = await Promise.all([fetchEnvironment(), platform.start()]);
  // The stored settings are read only after the platform has started. With neither source the
  // right side is undefined, and the object keeps the values it was built with.
  Object.assign(environment, fetched ?? readStoredEnvironment());
  await buildShell();
}

start().catch(showStartFailure);
