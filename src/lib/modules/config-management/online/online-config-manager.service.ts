/*
 * Turns what the designer does into change records and hands them to the inherited saveConfigRaw,
 * whose boolean tells whether the edit was accepted. Pieces are looked up first, and a missing one
 * throws before anything is recorded. What is moved or renamed is changed on a copy, so a refused
 * edit leaves the loaded configuration alone. Beside that, the route and the decoded definition of
 * the page being edited are kept in StaticOnlineConfig, where both are set and cleared together.
 */
import { Injectable } from '@angular/core';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { DeleteBehavior } from '#lib/config-management/online/editing/edit-pieces';
import { setPageKind } from '#lib/config-management/online/editing/page-kind';
import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import { renameRoute } from '#lib/config-management/online/editing/rename-route';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type {
  PageBaseDefinition,
  PageType,
} from '#lib/config-forms/definitions/page-base.definition';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { EditRecorder } from './edit-recorder';

/** Where an element stands in a grid. */
export interface GridCell {
  row: string;
  col: string;
}

/** Records what the designer does with elements, pages and style classes, and knows which page he edits. */
@Injectable({ providedIn: 'root' })
export class OnlineConfigManagerService extends EditRecorder {
  /** Adds a new element to a page or a container, after another one, and answers it; nothing when it is refused. */
  addElement(
    registryName: string,
    parentId: string,
    afterComponentId?: string,
    cell?: GridCell,
  ): ElementDefinitionAbstract | null {
    const parent = this.requirePiece(parentId);
    refuseNestedCollection(registryName, parent);
    const element = StaticDecoder.createClass<ElementDefinitionAbstract>(registryName, {});
    element.id = ComponentUtils.generatePieceId(registryName);
    // Comes before the storable form is made, so that what it sets on the element can be stored
    // too.
    element.onCreate();
    const elementRaw = AttributeManager.getStorableObject(element);
    if (registryName === 'MediaQuestion') {
      // Without it nobody could take a picture.
      elementRaw.object.button = createPictureButton();
    }
    this.place(elementRaw, parent, afterComponentId, cell);
    const isAdded = this.saveConfigRaw({
      type: 'addElement',
      updatePageRoute: StaticConfig.currentState.value.currentRoute,
      elementRaw,
      parentElementRaw: parent,
    });
    return isAdded ? element : null;
  }

  /**
   * Works within one parent as well as between two. The new place is worked out as for a new
   * element, and the rule on nested collections holds here too.
   */
  moveElement(
    elementId: string,
    afterComponentId: string | undefined,
    parentId: string,
    cell?: GridCell,
  ): void {
    const element = this.requirePiece(elementId);
    const parent = this.requirePiece(parentId);
    refuseNestedCollection(element.class, parent);
    // A target inside the moved element would make the element its own ancestor and cut both off
    // from the page.
    if (ConfigBrowserService.recursiveFindElement(element, parentId)) {
      const text = `element with id ${elementId} drop inside itself`;
      console.error(text);
      this.notices.show(text);
      return;
    }
    // The order and the cell are written to the copy; the loaded element keeps its own until the
    // save goes through.
    const elementRaw = structuredClone(element);
    this.place(elementRaw, parent, afterComponentId, cell);
    this.saveConfigRaw({
      type: 'moveElement',
      updatePageRoute: StaticConfig.currentState.value.currentRoute,
      moveElementId: elementId,
      elementRaw,
      parentElementRaw: parent,
    });
  }

  /** Adds a copied piece to a page, or to a piece on it. The caller has given it new ids and its order. */
  pasteElement(elementRaw: StoredPiece, route: string, parent?: StoredPiece): boolean {
    const page = ConfigBrowserService.getPage(route);
    if (!page) {
      throw new Error(`Page ${route} not found`);
    }
    // The route comes from the caller, so the target may be another page than the one on screen.
    // Without a parent the piece goes directly onto the page.
    const place = { updatePageRoute: route, parentElementRaw: parent ?? page };
    return this.saveConfigRaw({ type: 'pasteElement', elementRaw, ...place });
  }

  deleteElement(elementRaw: StoredPiece, deleteBehavior: DeleteBehavior): boolean {
    // The record names the page on screen, whichever page the piece was taken from.
    const updatePageRoute = StaticConfig.currentState.value.currentRoute;
    return this.saveConfigRaw({
      type: 'deleteElement',
      updatePageRoute,
      elementRaw,
      deleteBehavior,
    });
  }

  /**
   * Answers false when the route is already taken, as the save refuses duplicate routes.
   */
  addPage(route: string, pageType: PageType): boolean {
    const pageRaw: StoredPage = {
      class: '',
      object: {
        route,
        backButtonBehavior: 'default',
        backButtonRestricPages: [],
        backButtonActionList: null,
        elements: [],
        loginProtected: true,
        style: '',
        menu: false,
      },
    };
    // The kind is set before the page is recorded, so that it is part of the same change.
    setPageKind(pageRaw, pageType);
    return this.saveConfigRaw({ type: 'addPage', addPageRoute: route, pageRaw });
  }

  /**
   * The route is the one the page has so far; pageRaw may carry a new one, which is how
   * changePageName renames.
   */
  updatePage(route: string, pageRaw: StoredPage): boolean {
    return this.saveConfigRaw({ type: 'updatePage', updatePageRoute: route, pageRaw });
  }

  /** Gives the page on screen another route, and shows it there. */
  changePageName(newRoute: string): boolean {
    const { currentRoute } = StaticConfig.currentState.value;
    // Copied because the route is changed below: on the loaded page, the new name would stand even
    // if the save were refused.
    const page = structuredClone(ConfigBrowserService.getPage(currentRoute));
    if (!page) {
      throw new Error(`Page ${currentRoute} not found`);
    }
    page.object.route = newRoute;
    const isRenamed = this.updatePage(currentRoute, page);
    // Only an accepted rename may be followed. The selection looks the page up by its new route,
    // so it has to come after the save.
    if (isRenamed) {
      this.edited.restorePage(newRoute);
      this.changePageSelection(newRoute);
    }
    return isRenamed;
  }

  /** Lets all that names a page do so by its new route. */
  renamePageUses(before: string, after: string): void {
    const { pages, globalConfig } = renameRoute(StaticConfig.getWholeConfig(), before, after);
    // Compared as text, so the order of keys counts too. Pages that come out equal are not
    // recorded, which spares them a needless commit.
    const isChanged = (one: unknown, other: unknown) =>
      JSON.stringify(one) !== JSON.stringify(other);
    for (const page of pages) {
      const { route } = page.object;
      if (isChanged(page, ConfigBrowserService.getPage(route))) {
        this.updatePage(route, page);
      }
    }
    if (isChanged(globalConfig, StaticConfig.globalConfigRaw)) {
      this.saveConfigRaw({ type: 'globalConfig', newGlobalConfig: globalConfig });
    }
  }

  deletePage(route: string): boolean {
    const isDeleted = this.saveConfigRaw({ type: 'deletePage', deletePageRoute: route });
    // Deleting another page leaves the remembered one as it is; forgetting the page on screen
    // keeps it from being opened again.
    if (isDeleted && route === StaticConfig.currentState.value.currentRoute) {
      this.edited.restorePage(null);
    }
    return isDeleted;
  }

  deleteCssClass(deletedClassName: string): boolean {
    return this.saveConfigRaw({ type: 'deleteCssClass', deletedClassName });
  }

  renameCssClass(oldClassName: string, newClassName: string): boolean {
    return this.saveConfigRaw({ type: 'renameCssClass', oldClassName, newClassName });
  }

  /** Chooses the page that the page form edits; none when there is no such page. */
  changePageSelection(route: string): void {
    const page = this.getPageConfigRaw(route);
    // A missing page gives null here and below, so an earlier selection does not linger.
    StaticOnlineConfig.selectedPage = page && route;
    // The form stores this page again, so its global variables stay what they are.
    StaticOnlineConfig.selectedPageConfig =
      page && StaticDecoder.configDecodeRec<PageBaseDefinition>(page, false);
  }

  resetPageSelection(): void {
    StaticOnlineConfig.selectedPage = null;
    StaticOnlineConfig.selectedPageConfig = null;
  }

  /**
   * Fills in the login protection where the page says nothing of it, on the very object that was
   * found; an explicit false stays.
   */
  getPageConfigRaw(route: string): StoredPage | null {
    const page = ConfigBrowserService.getPage(route);
    if (page) {
      page.object.loginProtected ??= true;
    }
    return page ?? null;
  }

  /**
   * The order of a piece that comes after another one, or first after an id that begins with
   * "first-place-container". The next save makes whole numbers of all.
   */
  getElementOrder(afterComponentId: string | undefined, siblings: StoredPiece[]): number {
    // With siblings a, b, c at 0, 1, 2: after b gives 1.1, an id for the first place -1, an
    // unknown id 2.1, and no id 0, which ties with a.
    if (!afterComponentId) {
      return 0;
    }
    const orderOf = ({ object }: StoredPiece) => Number(object.order ?? 0);
    const before = siblings.find(({ object }) => object.id === afterComponentId);
    if (before) {
      return orderOf(before) + 0.1;
    }
    // The 0 among the values keeps the result finite without siblings: the maximum of nothing
    // would be minus infinity.
    return afterComponentId.startsWith('first-place-container')
      ? -1
      : Math.max(0, ...siblings.map(orderOf)) + 0.1;
  }

  /**
   * Writes order and cell into the piece it is given, so callers pass a new piece or a copy. In a
   * move within one parent, the siblings still include the piece at its old place.
   */
  private place(
    { object }: StoredPiece,
    parent: StoredPiece,
    afterComponentId?: string,
    cell?: GridCell,
  ): void {
    const siblings = (parent.object.elements ?? []) as StoredPiece[];
    // What leaves a grid leaves its cell there.
    delete object.row;
    delete object.col;
    // The old cell is gone by now, so a piece dropped without a cell ends up with none.
    Object.assign(object, { order: this.getElementOrder(afterComponentId, siblings), ...cell });
  }

  /**
   * Throws instead of answering null, so callers need no check and stop before they build a
   * record.
   */
  private requirePiece(id: string): StoredPiece {
    const piece = ConfigBrowserService.getConfigPieceById(id);
    if (!piece) {
      throw new Error(`element with id ${id} not found`);
    }
    return piece;
  }
}

/**
 * Builds from the inside out: the action, the list that holds it, then the button. Each piece gets
 * an id of its own.
 */
function createPictureButton(): StoredPiece {
  const create = (kind: string, values: object): StoredPiece => ({
    class: kind,
    object: { id: ComponentUtils.generatePieceId(kind), ...values },
  });
  const actions = [create('TakePicture', {})];
  return create('Button', { text: 'Photo', actionList: create('ActionList', { actions }) });
}

/**
 * Looks at the direct parent alone, so a collection in a panel within a collection passes. Callers
 * run it before they change anything.
 */
function refuseNestedCollection(name: string, parent: StoredPiece): void {
  if (name === 'Collection' && parent.class === 'Collection') {
    throw new Error('Cannot add collection in collection (not enabled yet)');
  }
}
