/*
 * Creates the page and action modules together and reads the four tables that this leaves in the
 * static decoder. Names must be unique across all tables, since createClass is given a name and no
 * table.
 */
import { TestBed } from '@angular/core/testing';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ActionModule } from './action.module';
import { DynamicModule } from './dynamic.module';

it('tells the decoder every kind under a name of its own, with the class that it names', () => {
  TestBed.configureTestingModule({ imports: [DynamicModule, ActionModule] });
  TestBed.inject(DynamicModule);
  const tables = [
    StaticDecoder.elementDeclarations,
    StaticDecoder.actionDeclarations,
    StaticDecoder.configHelperDeclarations,
    StaticDecoder.pagesDeclarations,
  ];
  // Empty entries are dropped, since taking a name from null would throw.
  const entries = tables.flat().filter((entry) => entry != null);
  const names = entries.map(({ name }) => name);

  // An empty table would otherwise pass the checks below unnoticed.
  expect(tables.every((table) => table.length > 0)).toBe(true);
  expect(new Set(names).size).toBe(names.length);
  for (const { name, className } of entries) {
    const piece = StaticDecoder.createClass<ConfigPiece>(name, {});
    expect([piece.pieceName, piece.className]).toEqual([name, className]);
  }
});
