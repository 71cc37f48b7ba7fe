import type { BuildEnvironment } from '#lib/shared/environment/build-environment';

/** What all builds of the application share; `environment.json` beside the page names the real servers. */
const application = {
  configDisplay: false,
  rightClickOnSimulatorOption: false,
  defaultProjectCode: 'maintenance01',
  configUrlOld: 'http://localhost:4300/',
  configUrl: 'http://localhost:4300',
};

/** Development runs. */
export const mobileDev: BuildEnvironment = {
  ...application,
  envName: 'Développement',
  production: false,
  loadingCodeModeEditable: true,
  defaultLoadingCodeMode: 'localLazyLoad',
  defaultProjectTag: 'DEV',
};

/** The shipped application. */
export const mobileProd: BuildEnvironment = {
  ...application,
  envName: 'Production',
  production: true,
  loadingCodeModeEditable: false,
  defaultLoadingCodeMode: 'webLoading',
  defaultProjectTag: 'PROD',
};

/** Debug runs of a production build. */
export const mobileProdDebug: BuildEnvironment = {
  ...mobileProd,
  defaultLoadingCodeMode: 'webLoadingDebug',
};
