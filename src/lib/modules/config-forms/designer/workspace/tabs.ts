/** The numbers by which `StaticOnlineConfig.selectedTab` names the tabs. */
export const TABS = {
  connection: 0,
  settings: 1,
  versions: 2,
  page: 3,
  css: 4,
  tests: 5,
  assets: 6,
  translations: 7,
  flows: 8,
  log: 9,
  readme: 10,
} as const;
