import type { SavedState } from './loading-settings';

type PageData = SavedState['pageData'];

/** In the saved state, stands for the flow data in a page that shares them with all others. */
const SHARED = 'shared';

/** All pages of the history share their flow data, which are saved once. */
export function leaveOutSharedFlows(state: SavedState): SavedState {
  return changeFlows(state, state.flows, SHARED);
}

/** Gives the flow data back to the pages that shared them. */
export function shareFlows(state: SavedState): SavedState {
  return changeFlows(state, SHARED, state.flows);
}

function changeFlows(state: SavedState, from: unknown, to: unknown): SavedState {
  const change = <Data extends PageData>(pageData: Data): Data =>
    pageData?.flowData === from && from ? { ...pageData, flowData: to } : pageData;
  return {
    ...state,
    pageData: change(state.pageData),
    history:
      state.history?.map((entry) => ({ ...entry, pageData: change(entry.pageData) })) ?? null,
  };
}
