/** The numbers by which `StaticOnlineConfig.selectedTab` names the tabs. */
export const TABS = { connection: 0, versions: 2, page: 3 } as const;
