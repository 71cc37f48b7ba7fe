/*
 * Checks that configuration survives being stored and decoded. The first test makes a piece of
 * each declared kind and compares its registered values after a round trip, once as created and
 * once with marked properties. The second reads whole projects from disk and compares the text of
 * their pages. Both need the decoder tables, which the modules fill before each test.
 */
import { TestBed } from '@angular/core/testing';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { findDuplicateIds } from '#lib/config-management/online/tree/consistency-checks';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import { ActionModule } from './action.module';
import { DynamicModule } from './dynamic.module';

beforeEach(() => {
  TestBed.configureTestingModule({ imports: [DynamicModule, ActionModule] });
  TestBed.inject(DynamicModule);
});

/**
 * Going through JSON text leaves only what a file could hold: undefined properties vanish, and no
 * object is shared with the original piece.
 */
function storeAndDecode(piece: ConfigPiece): ConfigPiece {
  const stored = JSON.parse(JSON.stringify(AttributeManager.getStorableObject(piece)));
  return StaticDecoder.configDecodeRec(stored, false);
}

/** The registered values of a piece, its child pieces in stored form. */
function valuesOf(piece: ConfigPiece): Record<string, unknown> {
  // A value without a className, null included, is compared as it is.
  const toValue = (value: unknown) =>
    (value as ConfigPiece | null)?.className
      ? AttributeManager.getStorableObject(value as ConfigPiece)
      : value;
  const values = piece as unknown as Record<string, unknown>;
  return Object.fromEntries(
    PropertyManager.getPropertiesForClassWithExtension(piece.className).map(({ name }) => [
      name,
      toValue(values[name]),
    ]),
  );
}

it('stores every kind of piece so that it decodes to an equal one', () => {
  // New action lists are made without an id.
  vi.spyOn(ComponentUtils, 'generateId').mockReturnValue('generated');
  const entries = [
    ...StaticDecoder.elementDeclarations,
    ...StaticDecoder.actionDeclarations,
    ...StaticDecoder.configHelperDeclarations,
    ...StaticDecoder.pagesDeclarations,
  ].filter((entry) => entry != null);
  // Keeps the test from passing on tables that are nearly empty.
  expect(entries.length).toBeGreaterThan(30);

  for (const { name, className } of entries) {
    const piece = StaticDecoder.createClass(name, { id: `${name}-1`, database: 'visit' });
    expect(piece.className).toBe(className);
    expect.soft(valuesOf(storeAndDecode(piece)), name).toEqual({
      ...valuesOf(piece),
      // Made from the keys of the stored object, and stored for origins and targets only.
      inheritData: expect.anything(),
    });

    const values = piece as unknown as Record<string, unknown>;
    // A text cannot stand in for a child piece, and inheritData is made anew when decoding, so
    // both are left out.
    const plain = PropertyManager.getPropertiesForClassWithExtension(className).filter(
      (property) => property.type !== 'configPiece' && property.name !== 'inheritData',
    );
    // Values as created may equal the defaults, and would then match even if storing dropped them.
    // A text that names its property also shows when two properties are swapped. The declared type
    // does not matter here.
    plain.forEach((property) => (values[property.name] = `a value of ${property.name}`));
    expect
      .soft(valuesOf(storeAndDecode(piece)), name)
      .toMatchObject(
        Object.fromEntries(plain.map((property) => [property.name, values[property.name]])),
      );
  }
});

it.each(['projects/maintenance01', 'template'])('stores %s as it was, in its order', (folder) => {
  const read = (name: string) =>
    JSON.parse(readFileSync(join(process.cwd(), 'peers', folder, `${name}.json`), 'utf8'));
  const globalConfig = read('global-config') as StoredPiece;
  const { pages: routes } = read('project') as { pages: string[] };
  const pages = routes.map((route) => read(`pages/${route}`) as StoredPiece);

  const settings = StaticDecoder.configDecodeRec<ProjectGlobalConfig>(globalConfig, false);
  // Comparing the texts also covers the order of the keys, which toEqual would ignore.
  expect(JSON.stringify(settings.getAttributes())).toBe(JSON.stringify(globalConfig));
  // A phone has no tables, and no link to their page.
  const hasTables = StaticDecoder.elementDeclarations.some((kind) => kind?.name === 'Table');
  // A page with a table is skipped where the build does not declare that kind, since the decoder
  // has no entry for it there.
  const shownPages = pages.filter(
    (page) => hasTables || !JSON.stringify(page).includes('"class":"Table"'),
  );
  // Ids have to be unique across all shown pages and the global action list together, not just
  // within one page.
  expect(
    findDuplicateIds(collectPieces([...shownPages, globalConfig.object['actionList']])),
  ).toEqual([]);
  for (const page of shownPages) {
    const decoded = StaticDecoder.configDecodeRec<ConfigPiece>(page, false);
    expect
      .soft(JSON.stringify(AttributeManager.getStorableObject(decoded)))
      .toBe(JSON.stringify(page));
  }
});
