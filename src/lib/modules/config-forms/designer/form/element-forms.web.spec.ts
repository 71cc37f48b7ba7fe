/*
 * Creates a piece of each declared kind, opens it, loads its form and draws it, then compares what
 * the form would save with what was stored. One test walks through all the kinds, with soft
 * expectations, so that a failure in one kind still lets the others be checked.
 */
import { TestBed } from '@angular/core/testing';
import { DynamicModule } from '#lib/base/dynamic.module';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import {
  storedPage,
  useConfiguration,
} from '#lib/config-management/tree/testing/test-configuration';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { loadForm } from './element-forms';
import { OpenPiecesService } from './open-pieces.service';
import { PieceFormComponent } from './piece-form.component';

useTestPlatform();

it('draws a form for every kind of element, and an untouched one changes nothing', async () => {
  TestBed.configureTestingModule({ imports: [DynamicModule] });
  useConfiguration([storedPage('home')]);
  startDesigner();
  TestBed.inject(DynamicModule);
  const kinds = StaticDecoder.elementDeclarations.filter((kind) => kind != null);
  // Without this, an empty list of declarations would let the loop pass with nothing checked.
  expect(kinds.length).toBeGreaterThan(10);

  for (const { name, className } of kinds) {
    const created = StaticDecoder.createClass(name, { id: `${name}-1` });
    // The copy shares no objects with the created piece, so the comparison at the end is against
    // stored data alone.
    const stored = structuredClone(AttributeManager.getStorableObject(created));
    const piece = new OpenPiecesService().open(stored);
    const form = await loadForm(name);
    const component = TestBed.createComponent(PieceFormComponent);
    component.componentRef.setInput('piece', piece);
    component.componentRef.setInput('form', form);
    component.detectChanges();

    const element = component.nativeElement as HTMLElement;
    const fields = [...form.left, ...form.right].flatMap((panel) => panel.fields);
    // The loaded form lists only the fields of the kind itself. More must be drawn, even for a
    // kind that has none, because the common fields are added.
    expect.soft(element.querySelectorAll('app-field').length, name).toBeGreaterThan(fields.length);
    // Each field has to name a declared property, inherited ones included.
    const properties = PropertyManager.getPropertiesForClassWithExtension(className);
    expect
      .soft(properties.map((property) => property.name))
      .toEqual(expect.arrayContaining(fields.map(({ property }) => property)));
    // Drawing alone must write nothing, such as a default or an emptied value.
    expect.soft(piece.applyTo(stored), name).toEqual(stored);
  }
});
