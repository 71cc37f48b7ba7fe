/*
 * Lets the user list style classes, edit copies of their rows, and hand both back through the
 * overlay. The names and project classes in the overlay's data fill an EditedClasses, which holds
 * the edits until the dialog is saved. A typed or proposed name goes through choose or addNew to
 * take, which lists it. Saving first takes a name still waiting in the box, then looks for a
 * fault, and closes the overlay if there is none.
 */
import {
  ChangeDetectionStrategy,
  Component,
  Injector,
  afterNextRender,
  inject,
} from '@angular/core';
import { ProposalFieldComponent } from '#lib/config-forms/designer/fields/proposal-field.component';
import { RemoveButtonComponent } from '#lib/config-forms/designer/fields/remove-button.component';
import { CssProperties } from '#lib/config-management/loading/appearance/css-properties';
import { findNameFault } from '#lib/config-management/online/editing/class-name';
import { NoticesService } from '#lib/config-management/online/notices.service';
import type { StyleClasses, StyleProperty } from '#lib/documents/config-document';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { StyleValueComponent } from './style-value.component';
import { EditedClasses } from './edited-classes';
import type { EditedClass } from './edited-classes';
import {
  changeProperty,
  createStyleRow,
  findCssProperty,
  fitUnit,
  followAndroid,
  followWeb,
} from './style-row';

export interface StyleDialogData {
  /** The names of the classes, separated by blanks. */
  style: string;
  /** Those of the project. */
  css: StyleClasses;
}

export interface StyleDialogResult {
  /**
   * The listed names joined by blanks, in their order of listing and not in the sorted order.
   */
  stylesStr: string;
  /** The classes that were listed, to store in the project. */
  css: StyleClasses;
}

/** Edits the style classes of a piece, and what they set on each platform. */
@Component({
  selector: 'app-dialog-style-cmp',
  imports: [ProposalFieldComponent, RemoveButtonComponent, StyleValueComponent],
  templateUrl: './dialog-style.component.html',
  styleUrl: './dialog-style.component.css',
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogStyleComponent {
  protected readonly overlay = inject<OverlayRef<StyleDialogData, StyleDialogResult>>(OverlayRef);
  protected readonly propertyNames = Object.keys(CssProperties.properties);
  protected readonly classes = new EditedClasses(this.overlay.data.style, this.overlay.data.css);
  /**
   * A list of its own, so addNew can push names here without touching the project's classes.
   */
  protected readonly allNames = Object.keys(this.overlay.data.css);
  protected newName = '';
  protected fault = '';
  /** The name that the box still shows after its class was listed. */
  private takenName = '';
  protected readonly changeProperty = changeProperty;
  protected readonly fitUnit = fitUnit;
  protected readonly followWeb = followWeb;
  protected readonly followAndroid = followAndroid;
  private readonly injector = inject(Injector);
  private readonly notices = inject(NoticesService);

  protected get sortedClasses(): EditedClass[] {
    // Sorts a copy, because the order of listed is the one that ends up in stylesStr.
    return this.classes.listed.toSorted((one, other) => (one.name < other.name ? -1 : 1));
  }

  /** What Enter would do with a name that no class begins with. */
  protected get prompt(): string {
    return this.isOffered ? `Appuyer sur <enter> pour ajouter la classe: "${this.newName}"` : '';
  }

  /** Whether the typed name is none of the proposed ones. */
  protected get isOffered(): boolean {
    const beginning = this.newName.toLowerCase();
    // Compares beginnings without regard to case: with "title" in the project, "Tit" is not
    // offered as new, but "price" is.
    return !!beginning && !this.allNames.some((name) => name.toLowerCase().startsWith(beginning));
  }

  protected unitsOf(row: StyleProperty): string[] | undefined {
    return findCssProperty(row)?.units;
  }

  /** Takes a proposal: a class of the project, or the new name. */
  protected choose(name: string): void {
    // Must come first: addNew reads the name from here, and save compares it with takenName to see
    // whether it was accepted.
    this.newName = name;
    if (this.allNames.includes(name)) {
      this.take(name);
    } else {
      this.addNew();
    }
  }

  protected onEnter(event: Event): void {
    // An Enter that another handler has already used is left alone. Otherwise its default is
    // prevented, so that it can't submit a form as well.
    if (!event.defaultPrevented) {
      event.preventDefault();
      this.addNew();
    }
  }

  protected addNew(): void {
    const name = this.newName;
    const fault = this.allNames.includes(name)
      ? `La classe ${name} existe déjà : choisissez-la dans la liste`
      : findNameFault(name);
    if (fault) {
      this.notices.show(fault);
      return;
    }
    // From here on the name counts as known, so typing it again and choosing it lists the class
    // instead of reporting a new name.
    this.allNames.push(name);
    this.take(name);
  }

  protected addRow({ rows }: EditedClass, place: HTMLElement): void {
    rows.push(createStyleRow());
    // The input of the new row exists only after the next rendering, so the focus has to wait for
    // it. The injector is passed because a handler runs outside an injection context.
    const focusRow = () => place.querySelector<HTMLElement>('.css-row:last-child input')?.focus();
    afterNextRender(focusRow, { injector: this.injector });
  }

  protected deleteRow(edited: EditedClass, row: StyleProperty): void {
    edited.rows = edited.rows.filter((each) => each !== row);
  }

  protected save(): void {
    // A mere beginning such as "tit" for "title" is neither new nor known, so saving passes over
    // it. A name equal to takenName is skipped too, or a class removed since then would come back.
    const isTyped = this.isOffered || this.allNames.includes(this.newName);
    if (isTyped && this.newName !== this.takenName) {
      this.choose(this.newName);
      // The name was refused and its notice is showing, so the dialog stays open for a correction.
      if (this.newName !== this.takenName) {
        return;
      }
    }
    this.fault = this.classes.findFault() ?? '';
    if (!this.fault) {
      this.overlay.close({ stylesStr: this.classes.styles, css: this.classes.toRecords() });
    }
  }

  private take(name: string): void {
    this.classes.add(name);
    this.takenName = name;
  }
}
