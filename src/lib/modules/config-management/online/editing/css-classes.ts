/*
 * Deletes and renames entries of the class table in a draft configuration. Both operations build a
 * new table and pass it to setClasses, which assigns it to the draft and flags the css as
 * impacted. A rename first rewrites the pieces found in the pages, then the global style sheets,
 * and the table last.
 */
import { findElementsAndPathUsingStyleClass } from '#lib/config-management/online/tree/style-class-uses';
import type { StyleClasses } from '#lib/documents/config-document';
import type { ConfigurationDraft } from './configuration-draft';

/** The pieces that use the class go on without it. */
export function deleteCssClass(draft: ConfigurationDraft, name: string): void {
  const entries = Object.entries(draft.configuration.css ?? {}).filter(([key]) => key !== name);
  setClasses(draft, Object.fromEntries(entries));
}

/** Renames a class in its place, which counts where classes contradict each other, and wherever pages use it. */
export function renameCssClass(draft: ConfigurationDraft, oldName: string, newName: string): void {
  const { pages } = draft.configuration;
  const css = draft.configuration.css ?? {};
  for (const { element, properties } of findElementsAndPathUsingStyleClass(oldName, {}, pages)) {
    // The found element only supplies the id: edit may copy the page first, so changes must go to
    // the piece it returns.
    const { object } = draft.edit(element.object.id as string);
    for (const property of properties) {
      object[property] = String(object[property])
        .split(' ')
        .map((name) => (name === oldName ? newName : name))
        .join(' ');
    }
  }
  renameInStyleSheets(draft, oldName, newName);
  // If both names exist, the old class wins: renaming a to b drops b's record and keeps a's under
  // b.
  const entries = Object.entries(css).filter(([name]) => name !== newName || !css[oldName]);
  setClasses(
    draft,
    Object.fromEntries(
      entries.map(([name, record]) => [name === oldName ? newName : name, record]),
    ),
  );
}

/** The project's own style sheets may say more of the class. */
function renameInStyleSheets(draft: ConfigurationDraft, oldName: string, newName: string): void {
  const { globalConfig } = draft.configuration;
  const { globalCss } = globalConfig.object;
  // The lookahead keeps .btn from matching inside .btn-large.
  const selector = new RegExp(`\\.${oldName.replace(/[^\w-]/g, '\\$&')}(?![\\w-])`, 'g');
  // A replacer function inserts a $ in the new name literally.
  const rename = (text: string) => text.replace(selector, () => `.${newName}`);
  // Replacing the settings marks them as impacted, so unchanged sheets skip it.
  if (globalCss && Object.values(globalCss).some((text) => rename(text) !== text)) {
    const { web, android, ios } = globalCss;
    const renamed = { web: rename(web), android: rename(android), ios: rename(ios) };
    draft.replaceGlobalConfig({
      ...globalConfig,
      object: { ...globalConfig.object, globalCss: renamed },
    });
  }
}

function setClasses(draft: ConfigurationDraft, css: StyleClasses): void {
  draft.configuration.css = css;
  draft.impactedElements.css = true;
}
