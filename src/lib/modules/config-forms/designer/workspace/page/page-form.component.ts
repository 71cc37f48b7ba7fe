/*
 * Keeps the designer's page form in step with the route on screen, which is read from StaticConfig
 * each time and not stored here. Settings are edited in an OpenPiece that OpenPiecesService holds,
 * apart from the stored page, until a save applies them through the manager. Adding, renaming,
 * saving and deleting also go through the manager, and the form is only reset when it reports
 * success. Renaming and deleting first look up which other places name the page, so that the
 * designer can decide with that in view.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { filter } from 'rxjs';
import type { PageType } from '#lib/config-forms/definitions/page-base.definition';
import { ClipboardCopy } from '#lib/config-forms/designer/clipboard/clipboard-copy';
import { FormInHand } from '#lib/config-forms/designer/fields/form-in-hand';
import { FormItemsComponent } from '#lib/config-forms/designer/form/form-items.component';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { setPageKind } from '#lib/config-management/online/editing/page-kind';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { findPageUses, listUses } from '#lib/config-management/online/tree/find-uses';
import type { StoredPage } from '#lib/documents/config-document';
import { openPage } from '#lib/dynamic/navigation/page-address';
import { ElementClipboardService } from './element-clipboard.service';
import { ElementPaletteComponent } from './element-palette.component';
import { PagePickerComponent } from './page-picker.component';
import { PAGE_KINDS, pageSettings } from './page-settings';

const MOST_RECENT = 3;

/** Chooses the page to work on, which the simulator then shows, adds pages and edits their settings. */
@Component({
  selector: 'app-page-form-cmp',
  imports: [ElementPaletteComponent, FormItemsComponent, FormsModule, PagePickerComponent],
  templateUrl: './page-form.component.html',
  host: { class: 'strip' },
  providers: [{ provide: FormInHand, useExisting: PageFormComponent }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PageFormComponent implements FormInHand {
  protected newRoute = '';
  protected nextName = '';
  protected areSettingsOpen = false;
  protected readonly pageKinds = PAGE_KINDS;
  protected readonly pageSettings = pageSettings;
  protected lastSelectedPages: string[] = [];
  /** There while the settings are open. */
  protected page?: OpenPiece;

  protected readonly parameters = inject(ConfigParametersService);
  protected readonly clipboard = inject(ElementClipboardService);
  protected readonly openPieces = inject(OpenPiecesService);
  private readonly router = inject(Router);
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  /**
   * Empty until the designer picks a kind. A picked kind then stays for the next pages too, as
   * adding a page does not clear it.
   */
  private chosenKind?: PageType;
  /** What the page was opened from. */
  private source?: StoredPage;

  protected get routes(): string[] {
    return StaticConfig.pagesRow.map(({ object }) => object.route);
  }

  protected get isPageChanged(): boolean {
    const id = ConfigBrowserService.getPage(this.currentRoute)?.object.id;
    // Only the piece of the page itself counts, found by its id. A changed element on the page
    // does not make this true.
    return this.openPieces.changed.some((piece) => piece.id === id);
  }

  protected get currentRoute(): string {
    return StaticConfig.currentState.value.currentRoute;
  }

  /** A new page is like the one on screen, unless another kind was chosen. */
  protected get newKind(): PageType {
    // Of the kinds on screen only a scrolling page is carried over. From a modal page, or with no
    // page at all, the proposal is PageBasic.
    const pageType = ConfigBrowserService.getPage(this.currentRoute)?.object.pageType;
    return this.chosenKind ?? (pageType === 'PageScrollView' ? pageType : 'PageBasic');
  }

  protected set newKind(kind: PageType) {
    this.chosenKind = kind;
  }

  protected selectPage(route: string): void {
    // The newest comes first and the oldest falls out: choosing d after c, b and a leaves d, c and
    // b.
    this.lastSelectedPages = [route, ...this.lastSelectedPages].slice(0, MOST_RECENT);
    this.changePage(route);
  }

  protected changePage(route: string): void {
    // The focused element belongs to the page that is being left. Emptied, it also makes the
    // palette add to the new page itself until something is selected there.
    StaticOnlineConfig.focusedElement.next({});
    void openPage(this.router, route);
  }

  /** Shows the settings of the page on screen, whichever that is by now. */
  protected get settings(): OpenPiece | undefined {
    // Reading this getter can open a piece, so it has to settle: once page and source match the
    // stored page, further reads change nothing. It opens again when the route leads to another
    // page, when the piece is no longer held, or when the stored page was replaced by a new
    // object.
    const stored = this.manager.getPageConfigRaw(this.currentRoute);
    const isOpen = this.page?.id === stored?.object.id && this.openPieces.holds(this.page);
    // Any edit may change the page, which is another object then. What was typed stays.
    if (stored && (!isOpen || stored !== this.source)) {
      this.page = this.openPieces.open(stored);
      // Kept to compare by identity on the next read. Without it, an edit made elsewhere to the
      // same page would go unnoticed, as the id stays the same.
      this.source = stored;
    }
    // The last piece may still be set when the route has no stored page, and must not be shown for
    // it.
    return stored ? this.page : undefined;
  }

  /** An open palette also says so when the page form is drawn anew: that is no act of the designer. */
  protected onPaletteToggle(isOpen: boolean): void {
    // Only a real change goes on, because opening the palette also calls setConfig, which a mere
    // redraw should not do.
    if (isOpen !== this.parameters.addElementExpended) {
      this.showPalette(isOpen);
    }
  }

  /** Elements can only be dragged while the page is edited. */
  private showPalette(isOpen: boolean): void {
    this.parameters.addElementExpended = isOpen;
    if (isOpen) {
      this.parameters.setConfig();
    }
  }

  protected addPage(): void {
    const route = this.newRoute.trim();
    if (!route) {
      alert('Nom de page vide');
    } else if (this.manager.addPage(route, this.newKind)) {
      // Reached only if the manager accepted the page, so a refused name stays in the field to be
      // corrected. The new page is opened with changePage and therefore does not enter the
      // recently selected ones.
      this.newRoute = '';
      this.changePage(route);
      this.showPalette(true);
    }
  }

  saveWithStyles(): void {
    // Does nothing until the settings have been opened once, since there is no piece to save
    // before that. It is the one public method, so it is all that those who inject FormInHand can
    // reach of this class.
    if (this.page) {
      this.savePage(this.page, 'updatePageAndStyle');
    }
  }

  protected savePage(
    page: OpenPiece,
    type: 'updatePage' | 'updatePageAndStyle' = 'updatePage',
  ): void {
    const route = this.currentRoute;
    const stored = this.manager.getPageConfigRaw(route);
    if (!stored) {
      return;
    }
    // The deep copy keeps the change of kind below away from the stored page, which has to stay as
    // it is if the save fails.
    const pageRaw = structuredClone(page.applyTo(stored)) as StoredPage;
    const { pageType } = pageRaw.object;
    // Compared with the stored kind, so that setPageKind runs only when the designer really chose
    // another one.
    if (pageType && pageType !== stored.object.pageType) {
      setPageKind(pageRaw, pageType as PageType);
    }
    const isSaved = this.manager.saveConfigRaw({ type, updatePageRoute: route, pageRaw });
    if (isSaved) {
      // What was typed is dropped only after a successful save. With page emptied, the next read
      // of settings opens a fresh piece from the stored page.
      this.openPieces.forget(page);
      this.page = undefined;
    }
  }

  protected changePageName(): void {
    const route = this.nextName.trim();
    // Read before the renaming, as the current route may be another one afterwards and the old
    // name is needed for the search.
    const before = this.currentRoute;
    if (route && this.manager.changePageName(route)) {
      this.nextName = '';
      // The search runs on the renamed configuration, so what it finds still has the old name. The
      // page keeps its new name whatever the answer is; only a yes also changes these uses.
      const uses = findPageUses(StaticConfig.getWholeConfig(), before);
      if (uses.length > 0) {
        this.notices
          .ask({
            title: `Renommer ${before}`,
            message: `La page « ${before} » est encore nommée par : ${listUses(uses)}`,
            confirmButtonText: `Y mettre « ${route} »`,
          })
          .pipe(filter(Boolean))
          .subscribe(() => this.manager.renamePageUses(before, route));
      }
    }
  }

  protected pageToClipboard(page: OpenPiece): void {
    ClipboardCopy.copy(JSON.stringify(page.current));
  }

  protected deletePage(): void {
    const route = this.currentRoute;
    const configuration = StaticConfig.getWholeConfig();
    // The page is left out of the searched configuration, so that its links to itself do not
    // count. A page named only by itself gets the plain question. The filter makes a new list and
    // leaves the configuration alone.
    const pages = configuration.pages.filter(({ object }) => object.route !== route);
    const uses = findPageUses({ ...configuration, pages }, route);
    const question = 'Êtes-vous sûr de supprimer cette page ?';
    const message =
      uses.length > 0 ? `${question}\nElle est nommée par : ${listUses(uses)}` : question;
    this.notices
      .ask({ title: `Supprimer ${route}`, message })
      .subscribe((isSure) => isSure && this.manager.deletePage(route));
  }
}
