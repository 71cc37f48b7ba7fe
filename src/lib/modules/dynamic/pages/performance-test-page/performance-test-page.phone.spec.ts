import type { StoredPiece } from '#lib/documents/config-document';
import { FIXTURE_PAGE } from './fixture-page';

it('shows a page of 120 pieces, as heavy as the measurements before', () => {
  const pieces: StoredPiece[] = [];
  JSON.stringify(FIXTURE_PAGE, (_key, value: unknown) => {
    if (typeof value === 'object' && value !== null && 'class' in value) {
      pieces.push(value as StoredPiece);
    }
    return value;
  });
  expect(pieces).toHaveLength(120);
  expect(new Set(pieces.map(({ object }) => object.id)).size).toBe(64);
});
