/*
 * Checks the forms of the designer against the pieces that they edit. One test goes through the
 * declared kinds, draws each form and expects an untouched piece to stay as it was stored. Another
 * clears a date limit through the drawn select. The last one edits nested parts of handwritten
 * pieces twice from the same stored state and merges both results, as when two designers save at
 * once.
 */
import { TestBed } from '@angular/core/testing';
import { ActionModule } from '#lib/base/action.module';
import { DynamicModule } from '#lib/base/dynamic.module';
import { Action } from '#lib/config-forms/definitions/action';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { takeOverChanges } from '#lib/config-management/online/editing/take-over-changes';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import {
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import { FormInHand } from '#lib/config-forms/designer/fields/form-in-hand';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import type { FormItem } from './form-definition';
import { FormItemsComponent } from './form-items.component';
import { findForm, layoutPart, layoutWhole } from './form-layout';
import type { EditedPart } from './edited-part';
import { OpenPiece } from './open-piece';

useTestPlatform();

/**
 * Collects the properties that a layout edits, looking through lines, groups and the panels of
 * columns. A list counts with its own property only, since the fields of its items belong to other
 * objects. Items without a property add nothing.
 */
function propertiesOf(items: readonly FormItem[]): string[] {
  return items.flatMap((item) => {
    switch (item.item) {
      case 'line':
      case 'group':
        return propertiesOf(item.items);
      case 'columns':
        return item.columns.flat().flatMap((panel) => propertiesOf(panel.items));
      default:
        return 'property' in item ? [item.property] : [];
    }
  });
}

beforeEach(() => {
  TestBed.configureTestingModule({
    imports: [ActionModule, DynamicModule],
    providers: [{ provide: FormInHand, useValue: {} }],
  });
  useConfiguration([storedPage('home')]);
  startDesigner();
  const settings = { databaseManager: { tables: { visit: {} } } };
  StaticConfig.config.globalConfigDecoded = settings as unknown as ProjectGlobalConfig;
  TestBed.inject(DynamicModule);
});

/**
 * Both inputs are required, so they are set before the first change detection. That pass creates
 * the details panels, which can only then be opened, and the second pass updates the form with
 * them open. The element returned stays live, so a test can send events to it.
 */
function drawForm(piece: OpenPiece, items: readonly FormItem[]): HTMLElement {
  const component = TestBed.createComponent(FormItemsComponent);
  component.componentRef.setInput('part', piece);
  component.componentRef.setInput('items', items);
  component.detectChanges();
  const element = component.nativeElement as HTMLElement;
  element.querySelectorAll('details').forEach((panel) => (panel.open = true));
  component.detectChanges();
  return element;
}

it('draws a form for every kind of piece, and an untouched one changes nothing', () => {
  const kinds = [
    ...StaticDecoder.elementDeclarations,
    ...StaticDecoder.actionDeclarations,
    ...StaticDecoder.configHelperDeclarations,
  ].flatMap((kind) => kind ?? []);
  // Without this, missing declarations would leave the loop below empty and the test would pass
  // without checking a kind.
  expect(kinds.length).toBeGreaterThan(50);

  for (const { name, className } of kinds) {
    // A minimal piece: class and id, with no other values, so whatever else shows up in it was
    // added by opening or drawing it.
    const stored: StoredPiece = {
      class: name,
      object: { id: ComponentUtils.generatePieceId(name) },
    };
    const piece = new OpenPiece(stored);
    // Taken before drawing, because making the form may add child pieces. The comparison below
    // allows such additions but no change to what was there.
    const opened = structuredClone(piece.stored);
    const lay = piece.values instanceof Action ? layoutPart : layoutWhole;
    const items = lay(piece.values as never);
    drawForm(piece, items);

    const known = PropertyManager.getPropertiesForClassWithExtension(className);
    // Soft expectations let the loop go on after a failure, so one run reports all the kinds that
    // fail. This one demands that the class knows each property that its form edits, since a
    // misspelt name would otherwise go unnoticed.
    expect
      .soft(known.map((property) => property.name))
      .toEqual(expect.arrayContaining(propertiesOf(items)));
    expect.soft(piece.changeCount, name).toBe(0);
    // With a change count of zero, applyTo hands back its argument, so child pieces made by the
    // form don't reach the configuration.
    expect.soft(piece.applyTo(stored), name).toEqual(stored);
    // Some forms make the child pieces that they show.
    expect.soft(piece.stored, name).toMatchObject(opened);
    // Opening the result again must add nothing more, or each save would make the piece grow.
    expect.soft(new OpenPiece(piece.stored).stored, name).toEqual(piece.stored);
    expect.soft(findForm(piece.values as never), name).toBeDefined();
  }
});

it('takes back the limit of a date', () => {
  const piece = new OpenPiece({ class: 'DatePickerQuestion', object: { maxDate: 'now' } });
  const form = drawForm(piece, layoutWhole(piece.values as never));
  const label = [...form.querySelectorAll('label')].find(
    ({ textContent }) => textContent === 'maxDate',
  );
  // The id goes into an attribute selector because a # selector would need special characters in
  // it escaped.
  const select = form.querySelector<HTMLSelectElement>(`[id='${label?.htmlFor}']`)!;
  expect(select.selectedOptions[0].textContent).toBe('Date du jour');
  select.selectedIndex = [...select.options].findIndex(({ textContent }) => !textContent);
  // Setting selectedIndex from code fires no event, so the form learns of the choice only through
  // this one.
  select.dispatchEvent(new Event('change'));
  expect(piece.stored.object).not.toHaveProperty('maxDate');
});

const [button, choice] = ['Button', 'DialogChoice'].map((kind) => storedPiece(kind, kind));
const tapAction = storedPiece('PressAction', 'press', { dialogChoices: [choice] });
const visit = { name: 'visit', pullSuffix: 'visits' };
const list = 'actionList.actions';

// The path leads through the held pieces to the property that is written. The tables of a
// Synchronization occur both as a list and as a single object, and both spellings must survive an
// edit.
it.each<{ kind: string; held?: object; path: string }>([
  { kind: 'Button', path: list },
  { kind: 'MediaQuestion', held: { button }, path: `button.${list}` },
  { kind: 'ListBasic', held: { tapAction }, path: `tapAction.dialogChoices.${list}` },
  { kind: 'Synchronization', held: { tables: [visit, { name: 'a' }] }, path: 'tables.globalSync' },
  { kind: 'Synchronization', held: { tables: { visit } }, path: 'tables.globalSync' },
])('keeps $path of a $kind written by hand, $held', ({ kind, held, path }) => {
  const stored = storedPiece(kind, 'written', held);
  const save = (id: string) => {
    const piece = new OpenPiece(stored);
    const names = path.split('.');
    const property = names.pop() as string;
    // Walks down one part per name. For button.actionList.actions it enters button, then
    // actionList, and leaves actions to be written. Wrapping and flattening the value lets a list
    // and a single object both yield their first entry.
    const part = names.reduce<EditedPart>(
      (around, name) => around.part([around.read(name)].flat()[0] as object),
      piece,
    );
    part.write(
      property,
      property === 'actions' ? [StaticDecoder.createClass('Link', { id })] : true,
    );
    const saved = piece.applyTo(stored);
    expect(saved).toEqual(piece.stored);
    return saved;
  };
  // Both saves start from the same stored piece, which serves as the common base of the merge.
  const [mine, theirs] = ['mine', 'theirs'].map(save);
  const both = JSON.stringify(takeOverChanges(theirs, stored, mine));
  // A colleague may have done the same at that moment.
  expect(both.match(/"(mine|theirs|globalSync)"/g)).toHaveLength(path.endsWith(list) ? 2 : 1);
});
