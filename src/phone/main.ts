import { showStartFailure } from '#lib/base/start-failure';
import { platform } from '#platform';
import { buildShell } from '../app/app.module';
import { environment } from '../environments/environment';

/** Without the file beside the page, the servers of the build stay. */
async function readEnvironment(): Promise<void> {
  try {
    const answer = await fetch('environment.json');
    Object.assign(environment, await answer.json());
  } catch (error) {
    console.warn('There is no environment.json', error);
  }
}

Promise.all([platform.start(), readEnvironment()]).then(buildShell).catch(showStartFailure);
