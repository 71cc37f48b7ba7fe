import { applyCommit } from '#lib/config-management/loading/apply-commit';
import { findElementsAndPathUsingStyleClass } from '#lib/config-management/online/tree/style-class-uses';
import { contentOf, partsOf, withPart } from '#lib/config-management/online/versions/commit-parts';
import type {
  ProjectConfiguration,
  StoredPiece,
  StyleClasses,
} from '#lib/documents/config-document';
import type { ChangeFields, ChangeRecord } from './change-record';
import { findNewerName, findOlderName, findTheirName } from './class-renames';
import { completeSettings } from './complete-settings';
import { mergeChanges } from './merge-changes';
import { MIGRATIONS } from './migrations/migrations';
import { runMigration } from './migrations/run-migration';
import { PieceReplay } from './piece-replay';
import { takeOverChanges } from './take-over-changes';

type StoredSettings = ProjectConfiguration['globalConfig'];

/** The parts that hold nothing but names and values. */
const NAMED_PARTS = ['css', 'tests', 'translations', 'assets'] as const;

/** Makes one edit again, on a configuration that others may have changed since. */
export class EditReplay extends PieceReplay {
  /** Fails when the edit makes no sense any more. Of an edit without a change only whole parts are known. */
  make(change: ChangeRecord | undefined): void {
    const names = this.findClassNames();
    const [missing, ahead] = [this.referee.findMissing(), this.referee.findAhead()];
    // A new name is for the class that had the older one, not for one that was called so later.
    const isRenaming = change?.type === 'renameCssClass';
    // Until the edit is made, each class has the name by which the edit knows it.
    const known = names.flatMap((name) => {
      const older = findOlderName(name, missing);
      const newer = [
        findNewerName(name, ahead),
        findTheirName(older, this.before.css, this.classes) ?? name,
      ];
      return [older, ...(isRenaming ? [] : newer)]
        .filter((now) => this.renameFreely(now, name))
        .map((now) => [name, now]);
    });
    const { classes } = this;
    this.makeAsKnown(change);
    const added = names
      .filter((name) => !Object.hasOwn(classes, name))
      .map((name) => [name, findNewerName(findOlderName(name, missing), ahead)]);
    [...known, ...added].forEach(([name, now]) => this.renameFreely(name, now));
  }

  /** The classes that the edit changes, and those that its pages use. */
  private findClassNames(): string[] {
    const { css, pages } = this.after;
    const used = findElementsAndPathUsingStyleClass(null, {}, pages ?? []);
    const names = [
      ...Object.keys({ ...this.before.css, ...css }),
      ...used.map(({ className }) => className),
    ];
    return [...new Set(names)].filter(Boolean);
  }

  /** An older version has none. */
  private get classes(): StyleClasses {
    return this.configuration.css ?? {};
  }

  /** Answers whether there is such a class, and the name is free. */
  private renameFreely(oldClassName: string, newClassName: string): boolean {
    const { classes } = this;
    const isFree = Object.hasOwn(classes, oldClassName) && !Object.hasOwn(classes, newClassName);
    if (isFree) {
      this.write({ type: 'renameCssClass', oldClassName, newClassName });
    }
    return isFree;
  }

  private makeAsKnown(change: ChangeRecord | undefined): void {
    switch (change?.type) {
      case undefined:
        return this.replaceParts();
      case 'migration':
        return this.migrate(change);
      case 'renameCssClass':
        return this.renameCssClass(change);
      case 'globalConfig':
        return this.mergeSettings(completeSettings(this.configuration.globalConfig));
      case 'updateElement':
      case 'updateElementAndStyle':
        this.updatePiece(change.elementRaw, change.orphanRemove);
        break;
      case 'addElement':
      case 'pasteElement':
        this.addPiece(change.elementRaw);
        break;
      case 'moveElement':
        this.movePiece(change);
        break;
      case 'deleteElement':
        this.deletePiece(change);
        break;
      case 'updatePage':
      case 'updatePageAndStyle':
        this.updatePage(change.updatePageRoute, change.pageRaw);
        break;
      case 'addPage':
        this.addPage(change.pageRaw);
        break;
      case 'deletePage':
        this.deletePage(change.deletePageRoute);
        break;
    }
    this.mergeNamedParts();
    for (const piece of this.referee.moved) {
      this.updatePiece(piece, false);
    }
  }

  private replaceParts(): void {
    // Of the oldest edits nobody knows what they began from.
    const isKnown = Object.keys(this.before).length > 0;
    const chosen = partsOf(this.after).reduce((changes, part) => {
      const now = contentOf(this.configuration, part);
      const isTheirs =
        isKnown && this.referee.choose([part], now, contentOf(this.after, part)) === now;
      return isTheirs ? withPart(changes, part, now) : changes;
    }, this.after);
    this.configuration = applyCommit(this.configuration, chosen);
  }

  private mergeNamedParts(): void {
    for (const part of NAMED_PARTS.filter((name) => name in this.after)) {
      const versions = [this.configuration, this.before, this.after].map((each) => each[part]);
      const [now, before, after] = versions;
      const merged = mergeChanges<unknown>(now, before, after, this.referee.chooseIn([part]));
      this.configuration = { ...this.configuration, [part]: merged };
    }
  }

  private mergeSettings(now: StoredSettings): void {
    const versions = [now, this.before.globalConfig, this.after.globalConfig] as object[];
    const merged = takeOverChanges(
      ...(versions as [StoredPiece, StoredPiece, StoredPiece]),
      this.referee.chooseIn(['globalConfig']),
    ) as object as StoredSettings;
    const [all, ...sides] = [merged, now, this.after.globalConfig].map((settings) =>
      Object.entries(settings?.object.databaseManager?.object.migrations ?? {}),
    );
    if (sides.every(({ length }) => length < all.length)) {
      // Both added some, which every device has to run in the same order.
      const migrations = all.sort(([one], [other]) => (one < other ? -1 : 1));
      Object.assign(merged.object.databaseManager?.object ?? {}, {
        migrations: Object.fromEntries(migrations),
      });
    }
    this.write({ type: 'globalConfig', newGlobalConfig: merged });
  }

  private renameCssClass(change: ChangeFields['renameCssClass']): void {
    const { oldClassName, newClassName } = change;
    const isThere = (name: string) => Object.hasOwn(this.classes, name);
    if (isThere(oldClassName) && isThere(newClassName)) {
      throw new Error(`La classe ${newClassName} existe déjà`);
    }
    if (!isThere(oldClassName)) {
      if (isThere(findNewerName(newClassName, this.referee.findAhead()))) {
        return;
      }
      if (Object.hasOwn(this.before.css ?? {}, oldClassName)) {
        const isMissing = this.referee.isNeverAdded('css', oldClassName);
        const reason = isMissing ? "n'existe pas sans le commit qui l'ajoute" : "n'existe plus";
        throw new Error(`La classe ${oldClassName} ${reason}`);
      }
    }
    // Pages and style sheets may name a class that nobody recorded.
    this.write({ type: 'renameCssClass', ...change });
  }

  /** What asked the servers is merged, as everything else would be that was changed by hand. */
  private migrate({ migrationKeys = [], migrationImpact }: ChangeFields['migration']): void {
    const migrations = migrationKeys.map((key) => MIGRATIONS[key]);
    if (migrations.length > 0 && migrations.every(Boolean)) {
      const migratedConfig = migrations.reduce<ProjectConfiguration>(
        (configuration, migration) => runMigration(configuration, migration as never),
        this.configuration,
      );
      const { globalConfig: newGlobalConfig } = migratedConfig;
      this.write({ type: 'migration', newGlobalConfig, migrationImpact, migratedConfig });
      return;
    }
    this.after.pages?.forEach((page) => this.updatePage(page.object.route, page));
    if (this.after.globalConfig) {
      this.mergeSettings(this.configuration.globalConfig);
    }
    this.mergeNamedParts();
  }
}
