import {
  FIRST_KINDS_SETTING,
  FIRST_REQUEST_SETTING,
} from '#lib/config-management/loading/early-answers';
import type { EarlyAnswers, FirstRequest } from '#lib/config-management/loading/early-answers';
import { infoOfTagPath, versionPath } from '#lib/config-management/loading/request-path';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import type { EnvironmentFile } from '#lib/shared/environment/installation';
import { startEarlyEngine } from '../../platform/sqlite/early-engine';
import type { EngineFiles } from '../../platform/sqlite/early-engine';
import { renewPage } from './kept-page/kept-page';

/** Only the built page knows these names (`shrink-build.mjs`). */
declare const DATABASE_FILES: EngineFiles | undefined;

/** Asks for what the program will need first, while that is still on its way. */
async function askEarly(): Promise<void> {
  const environment = fetchJson<EnvironmentFile>('environment.json');
  const answers: EarlyAnswers = { environment };
  globalThis.earlyAnswers = answers;
  // Without an answer, the kept page goes on.
  const renewal = navigator.serviceWorker?.controller && renewPage().catch(() => null);
  prepareDatabase(localStorage.getItem(FIRST_KINDS_SETTING));
  const last = readFirstRequest();
  const url = last?.url ?? findFirstAddress(await environment);
  if (!url) {
    return;
  }
  const answer = fetchJson<ConfigInfo>(url);
  answers.info = { url, answer: Promise.all([answer, renewal]).then(([info]) => info) };
  const { projectCode, configCommitId, lastLiveId } = await answer;
  if (configCommitId && configCommitId !== last?.commitId && !lastLiveId) {
    const versionUrl = (await environment).configUrl + versionPath(projectCode, configCommitId);
    const version = fetchJson<ConfigVersion>(versionUrl);
    answers.version = { url: versionUrl, answer: version };
    prepareDatabase(JSON.stringify((await version).configRaw?.globalConfig.object.actionList));
  }
}

async function fetchJson<Content>(address: string): Promise<Content> {
  const answer = await fetch(address);
  if (!answer.ok) {
    throw new Error(`${address} answers ${answer.status}`);
  }
  return answer.json() as Promise<Content>;
}

function readFirstRequest(): FirstRequest | null {
  return JSON.parse(localStorage.getItem(FIRST_REQUEST_SETTING) ?? 'null') as FirstRequest | null;
}

/** The designer opens a branch, not what its tag holds. */
function findFirstAddress(environment: EnvironmentFile): string | null {
  const { configDisplay, configUrl, defaultProjectCode, defaultProjectTag } = environment;
  return configDisplay || !defaultProjectCode
    ? null
    : `${configUrl}${infoOfTagPath(defaultProjectCode, defaultProjectTag ?? '')}?appVersion=1`;
}

/** The engine is large, and takes a while to start. The program takes up what begins here. */
function prepareDatabase(launchActions: string | null | undefined): void {
  if (typeof DATABASE_FILES === 'object' && launchActions?.includes('ManageDatabase')) {
    startEarlyEngine(DATABASE_FILES);
  }
}

// The built page runs this at once (`shrink-build.mjs`). In a page that does not, the program begins with it.
if (!globalThis.earlyAnswers) {
  // The program asks again for what did not come, and tells the user.
  askEarly().catch(() => null);
}
