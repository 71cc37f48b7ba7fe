/*
 * Passes page groups through TransitionManager and compares the JSON text of the result, so both
 * the kept fields and their order count.
 */
import type { PageGroup } from '#lib/documents/config-document';
import { ReadVariable } from './read-variable';
import { TransitionManager } from './transition-manager';

/**
 * The given fields override a minimal group of type 'read' with the route 'home', and only the
 * text of that one group is returned.
 */
function storeGroup(group: Partial<PageGroup>): string {
  const pageGroups = [{ type: 'read', routes: ['home'], ...group } as PageGroup];
  const { flows } = new TransitionManager({ flows: [{ name: 'flow', pageGroups }] }).getAttributes()
    .object;
  return JSON.stringify(flows[0].pageGroups[0]);
}

describe('the stored flows', () => {
  // Empty text becomes a list with one empty route, and 0 and empty lists are stored, since only
  // undefined fields drop out. The ReadVariable comes out as a plain record, without a class
  // wrapper.
  it.each([
    {
      group: { routes: ' home , list,detail' },
      stored: '{"routes":["home","list","detail"],"type":"read"}',
    },
    { group: { routes: '' }, stored: '{"routes":[""],"type":"read"}' },
    {
      group: { writeVariables: [], deleteVariables: 'a, b', usePriority: 0 },
      stored:
        '{"routes":["home"],"type":"read","usePriority":0,"writeVariables":[],"deleteVariables":["a","b"]}',
    },
    {
      group: {
        useType: 'onlyFirst',
        readVariables: [
          new ReadVariable({
            type: 'loadDbDocFromLobalId',
            key: 'k',
            id: 'visitId',
            table: 'visits',
          }),
        ],
      } as Partial<PageGroup>,
      stored:
        '{"routes":["home"],"type":"read","readVariables":' +
        '[{"type":"loadDbDocFromLobalId","key":"k","id":"visitId","table":"visits"}],"useType":"onlyFirst"}',
    },
  ])('lose nothing that the designer entered: $stored', ({ group, stored }) => {
    expect(storeGroup(group)).toBe(stored);
  });
});
