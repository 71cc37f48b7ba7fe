/*
 * Turns one recorded edit into a draft of the configuration that carries the change and the flags
 * of what it touched. The service copies the record, starts a draft, picks the handler for the
 * type of the edit from a table, and finally frees the pieces whose origin the edit took away.
 * Handlers work on the draft alone and return nothing; those for assets, tests and translations
 * set their own flag.
 */
import { Injectable } from '@angular/core';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';
import type { ChangeFields, ChangeRecord, ChangeType } from './change-record';
import { completeSettings } from './complete-settings';
import { ConfigurationDraft } from './configuration-draft';
import { deleteCssClass, renameCssClass } from './css-classes';
import {
  addConfigPiece,
  moveConfigPiece,
  removeConfigPiece,
  saveElement,
  updateAllTargets,
} from './edit-pieces';
import { free } from './inheritance';
import { renameAnswers } from './rename-answers';

type Edit<Type extends ChangeType> = (
  draft: ConfigurationDraft,
  change: ChangeFields[Type],
) => void;

/**
 * Only the id of the parent is passed on, so the parent is the one in the draft and not the copy
 * in the change. An id that the draft doesn't hold makes the edit fail.
 */
const addElement: Edit<'addElement' | 'pasteElement'> = (draft, { parentElementRaw, elementRaw }) =>
  addConfigPiece(draft, parentElementRaw.object.id as string, 'elements', elementRaw);

/** The settings go on naming the page on which the project begins, or signs in. */
const updatePage: Edit<'updatePage' | 'updatePageAndStyle'> = (
  draft,
  { updatePageRoute, pageRaw },
) => {
  // The old page has to be found before replacePages runs, since a renamed page no longer answers
  // to updatePageRoute afterwards. updateAllTargets needs it to tell what changed.
  const before = draft.configuration.pages.find(({ object }) => object.route === updatePageRoute);
  draft.replacePages(updatePageRoute, pageRaw);
  updateAllTargets(draft, pageRaw, before);
  const { route } = pageRaw.object;
  const { globalConfig } = draft.configuration;
  // With launchPageEvalute the launch page is an expression, so it stays even when its text equals
  // the old route. The login page has no such exception.
  const { launchPage, launchPageEvalute, loginPage } = globalConfig.object;
  const renamed = {
    ...(launchPage === updatePageRoute && !launchPageEvalute && { launchPage: route }),
    ...(loginPage === updatePageRoute && { loginPage: route }),
  };
  // The settings are replaced only if a name in them changed, so an ordinary save of a page leaves
  // them alone. New objects are built because the given configuration must not change.
  if (route !== updatePageRoute && Object.keys(renamed).length > 0) {
    draft.replaceGlobalConfig({
      ...globalConfig,
      object: { ...globalConfig.object, ...renamed },
    });
  }
};

/**
 * The mapped type demands a handler for each change type, so a new type doesn't compile until it
 * has an entry here.
 */
const EDITS: { [Type in ChangeType]: Edit<Type> } = {
  globalConfig: (draft, { newGlobalConfig }) => {
    // The settings are saved with all their defaults, which nobody changed.
    const before = completeSettings(draft.configuration.globalConfig) as object as StoredPiece;
    // Runs while the draft still holds the old settings; after the next line only the new ones
    // would be there.
    renameAnswers(draft, newGlobalConfig);
    draft.replaceGlobalConfig(newGlobalConfig);
    updateAllTargets(draft, newGlobalConfig as object as StoredPiece, before);
  },
  // The draft is the migrated configuration already.
  migration: (draft, { migrationImpact }) => {
    Object.assign(draft.impactedElements, migrationImpact);
  },
  tests: (draft, { newTests }) => {
    draft.configuration.tests = newTests;
    draft.impactedElements.tests = true;
  },
  translations: (draft, { newTranslationLocale, newTranslation }) => {
    const { translations } = draft.configuration;
    // Replaces the texts of one locale as a whole and keeps the other locales. The new outer
    // object leaves the given configuration untouched.
    draft.configuration.translations = { ...translations, [newTranslationLocale]: newTranslation };
    draft.impactedElements.translations = true;
  },

  updateElement: (draft, { elementRaw, orphanRemove }) =>
    saveElement(draft, elementRaw, orphanRemove),
  updateElementAndStyle: (draft, { elementRaw, orphanRemove }) => {
    saveElement(draft, elementRaw, orphanRemove);
    draft.impactedElements.css = true;
  },
  addElement,
  pasteElement: addElement,
  moveElement: (draft, { elementRaw, parentElementRaw }) =>
    moveConfigPiece(draft, elementRaw, parentElementRaw.object.id as string),
  deleteElement: (draft, { elementRaw, deleteBehavior }) =>
    removeConfigPiece(draft, elementRaw, deleteBehavior),

  updatePage,
  updatePageAndStyle: (draft, change) => {
    updatePage(draft, change);
    draft.impactedElements.css = true;
  },
  addPage: (draft, { pageRaw }) => draft.addPage(pageRaw),
  deletePage: (draft, { deletePageRoute }) => draft.removePages(deletePageRoute),

  addAsset: (draft, { newAsset }) => setAssets(draft, (assets) => [...assets, newAsset]),
  deleteAsset: (draft, { deletedAsset }) =>
    setAssets(draft, (assets) =>
      assets.filter(({ assetName }) => assetName !== deletedAsset.assetName),
    ),
  assetChangeName: (draft, { changeNameAsset: { assetName, name } }) =>
    setAssets(draft, (assets) => {
      // Assets are found by assetName, while name is what changes. Without a match the edit fails
      // before the list is replaced.
      const changed = assets.find((asset) => asset.assetName === assetName);
      if (!changed) {
        throw new Error(`there is no asset ${assetName}`);
      }
      return assets.map((asset) => (asset === changed ? { ...asset, name } : asset));
    }),
  deleteCssClass: (draft, { deletedClassName }) => deleteCssClass(draft, deletedClassName),
  renameCssClass: (draft, { oldClassName, newClassName }) =>
    renameCssClass(draft, oldClassName, newClassName),
};

/** Applies the edits of the designer to a stored configuration. */
@Injectable({ providedIn: 'root' })
export class ConfigWriterService {
  /** The configuration with the edit, and what that touched. The given one stays as it is. */
  write(configuration: ProjectConfiguration, change: ChangeRecord): ConfigurationDraft {
    // What the forms go on editing must not be in the configuration too.
    const own = Clone.deepCloneNoFunctions(change);
    // A migration brings its own migrated configuration, and the one passed in is then ignored.
    const draft = new ConfigurationDraft(
      own.type === 'migration' ? own.migratedConfig : configuration,
    );
    const edit = EDITS[change.type] as Edit<ChangeType>;
    edit(draft, own);
    // Must follow the edit, because only then is it known which pieces lost their origin. Deleting
    // a page, for example, frees its followers on other pages, which counts as touching those
    // pages too.
    draft.lostTargets().forEach((id) => free(draft.edit(id)));
    return draft;
  }
}

function setAssets(
  draft: ConfigurationDraft,
  change: (assets: ProjectConfiguration['assets']) => ProjectConfiguration['assets'],
): void {
  // A configuration without assets counts as an empty list. The callback has to return a new
  // array, as changing the old one could reach the given configuration.
  draft.configuration.assets = change(draft.configuration.assets ?? []);
  draft.impactedElements.assets = true;
}
