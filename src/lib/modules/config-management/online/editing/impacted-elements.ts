/** What an edit touched. The commit of the edit carries these parts, each whole. */
export interface ImpactedElements {
  /** Routes of the pages whose content changed, each once. */
  routes: string[];
  deletedRoutes: string[];
  /** The global settings, with the global action list. */
  globalConfig: boolean;
  assets: boolean;
  translations: boolean;
  tests: boolean;
  css: boolean;
}

export function createImpactedElements(): ImpactedElements {
  return {
    routes: [],
    deletedRoutes: [],
    globalConfig: false,
    assets: false,
    translations: false,
    tests: false,
    css: false,
  };
}
