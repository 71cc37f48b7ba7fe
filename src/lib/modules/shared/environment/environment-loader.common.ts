import type { BuildEnvironment } from './build-environment';

/** The environment that the library runs under, and the server addresses it gives. */
export class EnvironmentLoaderCommon {
  static env: BuildEnvironment = {
    envName: 'INIT',
    production: false,
    configDisplay: true,
    loadingCodeModeEditable: true,
    defaultLoadingCodeMode: 'localLazyLoad',
    rightClickOnSimulatorOption: true,
  };

  /** Base address of the configuration API; callers append paths that begin with "/". */
  static getConfigUrl(): string | undefined {
    return this.env.configUrl;
  }

  /** Base address of the older project API; ends with "/". */
  static getConfigUrlProjectOld(): string | undefined {
    const url = this.env.configUrlOld;
    return url === undefined || url.includes('project') ? url : `${url}v2/project/`;
  }
}
