/*
 * Keeps the flows as given and, when asked for its attributes, builds new flow and page group
 * records, with lists split from text and unset fields dropped.
 */
import type {
  Flow,
  PageGroup,
  StoredPiece,
  StoredTransitionManager,
} from '#lib/documents/config-document';
import { withSetFields } from './set-fields';

/** The project's page flows, which carry values from page to page. */
export class TransitionManager {
  flows: Flow[];

  constructor(decodedObject: Partial<StoredTransitionManager> = {}) {
    this.flows = decodedObject.flows || [];
  }

  getAttributes(): StoredPiece<StoredTransitionManager> {
    const flows = this.flows.map(({ name, pageGroups }) => ({
      name,
      pageGroups: pageGroups.map(toStoredPageGroup),
    }));
    return { class: 'TransitionManager', object: { flows } };
  }
}

/**
 * Only the fields named here are stored, in this order. Variables are copied flat, without a class
 * name, and a missing deleteVariables passes through toList as undefined and is then dropped.
 */
function toStoredPageGroup(group: PageGroup): PageGroup {
  return withSetFields({
    routes: toList(group.routes),
    type: group.type,
    usePriority: group.usePriority,
    actionRefCondition: group.actionRefCondition,
    writeVariables: group.writeVariables?.map(withSetFields),
    readVariables: group.readVariables?.map(withSetFields),
    deleteVariables: toList(group.deleteVariables),
    exitMessage: group.exitMessage,
    useType: group.useType,
  });
}

/** The designer edits a list as one comma-separated text. */
export function toList<List>(value: List | string): List | string[] {
  // The text ' home , list' gives 'home' and 'list', and '' gives one empty part; a list or
  // undefined is returned unchanged.
  return typeof value === 'string' ? value.split(',').map((part) => part.trim()) : value;
}
