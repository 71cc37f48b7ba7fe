/*
 * Builds a table of the style classes used in the pages, with the places of each, and handles
 * their renaming. The table is computed from the page tree when the screen is made, after the
 * configuration has been replaced and after a successful rename. Each rebuild carries over what
 * the designer has unfolded or typed, matched by class name.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { startWith } from 'rxjs';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { EditedConfigurationService } from '#lib/config-management/online/edited-configuration.service';
import { findNameFault } from '#lib/config-management/online/editing/class-name';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { StyleClassesService } from '#lib/config-management/online/style-classes.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { findElementsAndPathUsingStyleClass } from '#lib/config-management/online/tree/style-class-uses';
import type { StyleClassUse } from '#lib/config-management/online/tree/style-class-uses';
import type { StyleClass } from '#lib/documents/config-document';

/** A class that pieces of the pages name. */
interface CssData {
  elementsAndPaths: (StyleClassUse & { friendlyPath: string })[];
  /** What it sets, when the project says so. */
  cssClass?: StyleClass;
  showPaths: boolean;
  newName: string;
  /** Why it can't be renamed so. */
  fault: string;
}

/** Lists the style classes that the pages use, and renames them wherever they stand. */
@Component({
  selector: 'app-tab-css-cmp',
  templateUrl: './tab-css.component.html',
  styleUrl: './tab-css.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TabCssComponent {
  protected cssData = new Map<string, CssData>();
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly openPieces = inject(OpenPiecesService);
  private readonly classes = inject(StyleClassesService);

  constructor() {
    // A dropped edit and a colleague's push may name other classes.
    inject(EditedConfigurationService)
      .replaced.pipe(startWith(undefined), takeUntilDestroyed())
      .subscribe(() => this.searchElementsForAllCssClass());
  }

  protected get classNames(): string[] {
    return [...this.cssData.keys()].toSorted();
  }

  /**
   * A value of 10 with the unit "dp" gives "width: 10 dp"; without a unit the trailing space is
   * trimmed. A class that the project doesn't define gives an empty list.
   */
  protected propertiesOf({ cssClass }: CssData): string[] {
    return Object.values(cssClass?.properties ?? {})
      .toSorted((one, other) => (one.propertyName < other.propertyName ? -1 : 1))
      .map(({ propertyName, androidValue, androidUnit }) =>
        `${propertyName}: ${androidValue ?? ''} ${androidUnit ?? ''}`.trim(),
      );
  }

  protected togglePath(data: CssData): void {
    data.showPaths = !data.showPaths;
  }

  /** What is typed in open forms stays, and goes on with the new name. */
  protected rename(oldName: string, data: CssData): void {
    const { newName } = data;
    // A name is taken if the project defines it or a page uses it, which also refuses the old name
    // itself. Checking own keys keeps inherited ones such as "constructor" from counting as
    // classes.
    const isTaken = Object.hasOwn(this.classes.all, newName) || this.cssData.has(newName);
    data.fault = isTaken ? `La classe ${newName} existe déjà` : (findNameFault(newName) ?? '');
    // The manager is asked only for a name without fault. When it returns false, the table and the
    // open forms stay as they were.
    if (data.fault || !this.manager.renameCssClass(oldName, newName)) {
      return;
    }
    this.searchElementsForAllCssClass();
    // The form of the focused piece may still show the old class name, so it is read again. With
    // no focused piece the id is undefined.
    this.openPieces.reread(StaticOnlineConfig.focusedElement.value.raw?.object.id);
  }

  private searchElementsForAllCssClass(): void {
    const { all: classes } = this.classes;
    // Uses with an empty class name are dropped, or they would form a nameless group.
    const uses = findElementsAndPathUsingStyleClass().filter(({ className }) => className);
    // The old table is read while the new one is being built, and replaced only at the end. An
    // entry that has just been renamed has no predecessor under its new name, so it starts folded
    // and with an empty field; faults are cleared for all.
    this.cssData = new Map(
      [...Map.groupBy(uses, ({ className }) => className)].map(([className, group]) => [
        className,
        {
          elementsAndPaths: group.map((use) => ({
            ...use,
            friendlyPath: computeUserFriendlyPath(use),
          })),
          cssClass: Object.hasOwn(classes, className) ? classes[className] : undefined,
          showPaths: this.cssData.get(className)?.showPaths ?? false,
          newName: this.cssData.get(className)?.newName ?? '',
          fault: '',
        },
      ]),
    );
  }
}

/** Says where a piece stands, such as "home/0/elements/2 - Label - style". */
function computeUserFriendlyPath({ path, element, properties }: StyleClassUse): string {
  // The first key of the path is the index of the page, whose route goes in front. With the route
  // "home", the path 0, object, elements, 2 becomes "home/0/elements/2", as the "object" keys are
  // left out.
  const page = StaticConfig.pagesRow[Number(path[0])];
  const keys = path.filter((key) => key !== 'object');
  return `${[page.object.route, ...keys].join('/')} - ${element.class} - ${properties.join('|')}`;
}
