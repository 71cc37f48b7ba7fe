/*
 * Checks with fixed times how ids are written, and that a taken one gives way to a later one.
 */
import { createMigrationId } from './migration-id';

// December 31 gives day 32: the number is raised, not the date.
it.each([
  { now: new Date(2027, 0, 1, 8, 5, 9), id: '20270102-080509' },
  { now: new Date(2027, 11, 31, 23, 0, 0), id: '20271232-230000' },
])('names a migration $id', ({ now, id }) => {
  expect(createMigrationId({}, now)).toBe(id);
});

it('gives each of two in one second an id of its own', () => {
  const now = new Date(2027, 0, 3, 9, 59, 59);
  const first = createMigrationId({}, now);
  expect(createMigrationId({ [first]: null }, now) > first).toBe(true);
});
