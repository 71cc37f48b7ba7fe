/** What the host tells the application about itself: where the servers are, and what is loaded first. */
export interface BuildEnvironment {
  envName: string;
  production: boolean;
  /** The web host shows the designer beside the simulated phone. */
  configDisplay: boolean;
  loadingCodeModeEditable: boolean;
  defaultLoadingCodeMode: string;
  rightClickOnSimulatorOption: boolean;
  defaultProjectCode?: string;
  defaultProjectTag?: string;
  /** Base address of the older project API; ends with "/". */
  configUrlOld?: string;
  /** Base address of the configuration API, without a "/" at its end. */
  configUrl?: string;
}

/** The setting through which a host hands its environment to the library. */
export const ENVIRONMENT_SETTING = 'app_environment';

/** The form of that setting; other fields belong to others. */
export interface StoredEnvironment {
  environment: BuildEnvironment;
}
