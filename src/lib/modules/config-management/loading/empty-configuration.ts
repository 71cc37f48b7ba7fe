/*
 * Builds a complete but blank project configuration, with its global settings, a single page and
 * empty lists for the rest. Each call returns a new object, so a caller may change its own without
 * touching another's.
 */
import type { ProjectConfiguration } from '#lib/documents/config-document';

/** What a project holds before anybody has configured it: one page that the player never shows. */
export function createEmptyConfiguration(): ProjectConfiguration {
  // The launch page and the route of the only page must stay the same text, here "tmp":
  // fetchKindsOfStart finds the first page by comparing the two.
  return {
    globalConfig: {
      class: 'ProjectGlobalConfig',
      object: {
        launchPage: 'tmp',
        launchPageEvalute: false,
        loginTest: '',
        loginPage: '',
        globalVariables: [],
        databaseManager: { class: 'DatabaseManager', object: { tables: null, migrations: null } },
        transitionManager: { class: 'TransitionManager', object: { flows: [] } },
        actionList: [],
        apiBaseUrl: '',
        apiBaseUrlEvaluate: false,
      },
    },
    pages: [
      {
        class: 'PageBasic',
        object: {
          component: 'PageBasicComponent',
          pageType: 'PageBasic',
          id: 'tmp',
          route: 'tmp',
          elements: [],
          loginProtected: false,
          backButtonBehavior: 'default',
          backButtonRestricPages: [],
          backButtonActionList: null,
          style: '',
          menu: false,
        },
      },
    ],
    tests: null,
    translations: {},
    css: {},
    assets: [],
  };
}
