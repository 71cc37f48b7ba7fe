/*
 * Gathers the migrations under string keys, each a function that gets the whole configuration. A
 * key without an entry, such as `mig13`, gives undefined, which the type makes callers handle.
 */
import {
  fixDuplications,
  fixNoInheritData,
  fixOriginInconsistencies,
} from '#lib/config-management/online/tree/consistency-fixes';
import type { Migration } from './change-pieces';
import { convertExecutionConditions } from './execution-conditions';
import {
  convertDropdowns,
  convertFilters,
  convertSorts,
  convertStorageFields,
} from './records-to-pieces';
import {
  fillBackButtonBehavior,
  mergeBackButtons,
  moveBaseAddress,
  removeDisabledTables,
  renameParentToOrigin,
  simplifyExpressions,
  storeAgain,
  useActionLists,
} from './simple-migrations';

/** The migrations that need no server, by the key that the designer chooses. */
export const MIGRATIONS: Partial<Record<string, Migration>> = {
  fix1: fixDuplications,
  // The repair gets only the pages, so nothing in the global action list is handed to it, while
  // `fix1` receives the whole configuration.
  fix2: ({ pages }) => fixNoInheritData(pages),
  fix3: ({ pages }) => fixOriginInconsistencies(pages),
  mig1: renameParentToOrigin,
  mig2: convertStorageFields,
  mig3: convertDropdowns,
  mig4: convertFilters,
  mig5: convertSorts,
  mig6: convertExecutionConditions,
  mig7: useActionLists,
  mig8: removeDisabledTables,
  mig9: mergeBackButtons,
  mig10: fillBackButtonBehavior,
  mig11: storeAgain,
  mig12: simplifyExpressions,
  mig14: moveBaseAddress,
};
