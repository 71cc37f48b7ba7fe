/*
 * Brings older forms of a configuration to newer ones, in place and without calling a server. Most
 * of these migrations rename, move or drop values in single pieces, either as `changePieces`
 * visits them or in a loop over the pages. `storeAgain` instead decodes and stores whole pages,
 * and swaps a page only if its content comes out different.
 */
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { fixDuplications } from '#lib/config-management/online/tree/consistency-fixes';
import { copyWithoutRetired, isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type {
  InheritData,
  StoredObject,
  StoredPage,
  StoredPiece,
} from '#lib/documents/config-document';
import { sortKeys } from '#lib/shared/utils/sort-keys';
import { allRoots, changePieces } from './change-pieces';
import type { Migration } from './change-pieces';

/**
 * Whatever else an inheritance record holds is dropped, `parent` included, once its value has
 * moved to `origin`.
 */
const INHERIT_FIELDS = ['origin', 'fields', 'isOrigin', 'originLabel'];

/** Inheritance records once spoke of parents. */
export const renameParentToOrigin: Migration = ({ pages }) =>
  changePieces(pages, 'all', ({ object }) => {
    // Tests for the property, not its value: an `isInheritable` of false also makes a record, with
    // `isOrigin` false.
    if ('isInheritable' in object) {
      object.inheritData ??= {};
      object.inheritData.isOrigin = object.isInheritable as boolean;
      delete object.isInheritable;
    }
    const inheritData = object.inheritData as (InheritData & { parent?: string }) | undefined;
    if (inheritData) {
      // A filled `parent` wins over an `origin` that is there too. An empty one leaves `origin`
      // alone, which also makes a second run harmless to it.
      inheritData.origin = inheritData.parent || inheritData.origin;
      object.inheritData = Object.fromEntries(
        Object.entries(inheritData).filter(([name]) => INHERIT_FIELDS.includes(name)),
      );
    }
  });

export const useActionLists: Migration = (configuration) => {
  changePieces(allRoots(configuration), ['DialogChoice', 'TakeVideo'], ({ object }) => {
    const actions = object.actions as StoredPiece[] | undefined;
    if (actions?.length) {
      // The action pieces are moved, not copied, and `actions` is deleted so that they don't stand
      // in the tree twice. As `changePieces` goes on into the children after this change, a
      // `TakeVideo` among these actions is reached as well.
      const id = ComponentUtils.generatePieceId('ActionList');
      object.actionList = { class: 'ActionList', object: { id, actions } };
      delete object.actions;
    }
  });
  // Nobody saw the older actions: a copy of their piece has some of the same ids.
  fixDuplications(configuration);
};

/** Older synchronisations hold their tables under their names, or as plain records. */
export const removeDisabledTables: Migration = (configuration) =>
  changePieces(allRoots(configuration), ['Synchronization'], ({ object }) => {
    const tables = object.tables as object | undefined;
    if (tables) {
      // `Object.values` reads a list and a record by name alike, so the result is a list in both
      // cases. Only an explicit false removes a table: `{ a: { enabled: false }, b: {} }` becomes
      // `[{}]`.
      object.tables = Object.values(tables).filter((table: StoredObject | StoredPiece) => {
        const { enabled } = isStoredPiece(table) ? table.object : table;
        return enabled !== false;
      });
    } else {
      console.error('no tables in synch !');
    }
  });

export const mergeBackButtons: Migration = ({ pages }) => {
  for (const { object } of pages) {
    // A page without `backButton` yields two undefined values, so nothing is assigned and values
    // merged by an earlier run stay.
    const { behavior, restricPages } = (object.backButton ?? {}) as Record<string, unknown>;
    Object.assign(object, {
      ...(!!behavior && { backButtonBehavior: behavior }),
      ...(!!restricPages && { backButtonRestricPages: restricPages }),
    });
    delete object.backButton;
  }
};

export const fillBackButtonBehavior: Migration = ({ pages }) => {
  for (const { object } of pages) {
    // A page that stores none has the default by itself.
    if ('backButtonBehavior' in object) {
      // Fills null and an empty string too, not just undefined.
      object.backButtonBehavior ||= 'default';
    }
  }
};

/** Leaves out the values that pieces have by themselves. */
export const storeAgain: Migration = (configuration) => {
  configuration.pages = configuration.pages.map((page) => {
    const stored = AttributeManager.getStorableObject(
      StaticDecoder.configDecodeRec<ConfigPiece>(copyWithoutRetired(page), false),
    );
    // Keeping the page object itself when nothing of substance changed means that a mere
    // difference in form doesn't count as an edit of that page.
    return isSameForm(page, stored) ? page : (stored as StoredPage);
  });
};

/** An empty inheritance record, which one of the repairs adds, makes no difference. */
function isSameForm(...pages: [StoredPiece, StoredPiece]): boolean {
  const [one, other] = pages.map((page) =>
    JSON.stringify(page, (key, value) => {
      // Returning undefined makes `JSON.stringify` leave the property out. A record with `fields`
      // alone therefore equals a missing one.
      const isEmpty = key === 'inheritData' && !value?.isOrigin && !value?.origin;
      return isEmpty ? undefined : sortKeys(key, value);
    }),
  );
  return one === other;
}

const EVALUATED = ['DisplayToast', 'Button', 'SubmitButton', 'Label', 'SubText', 'Video'];

/** Expressions once came with a list of keys. */
export const simplifyExpressions: Migration = (configuration) =>
  changePieces(allRoots(configuration), EVALUATED, ({ object }) => {
    for (const property of ['evalText', 'evalLabel']) {
      const older = object[property] as { value?: unknown } | string | null | undefined;
      // `typeof null` is 'object' as well, hence the `?.`. A string gives undefined here, so an
      // expression that is already simple stays.
      const value = typeof older === 'object' ? older?.value : undefined;
      // An empty string or null does replace the older record; with undefined, false or 0 the
      // record stays whole.
      if (value !== undefined && value !== false && value !== 0) {
        object[property] = value;
      }
    }
  });

export const moveBaseAddress: Migration = () => {
  throw new Error('Shoudl be donne manually');
};
