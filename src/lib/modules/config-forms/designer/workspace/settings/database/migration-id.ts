/**
 * The id of a migration that is added now. Ids are compared as text, so they tell the order. The day counts
 * from 2, as in all stored migrations. Of two in one second, the later one takes the next.
 */
export function createMigrationId(taken: object, now = new Date()): string {
  const pad = (value: number) => String(value).padStart(2, '0');
  const day = `${now.getFullYear()}${pad(now.getMonth() + 1)}${pad(now.getDate() + 1)}`;
  const id = `${day}-${pad(now.getHours())}${pad(now.getMinutes())}${pad(now.getSeconds())}`;
  return id in taken ? createMigrationId(taken, new Date(now.getTime() + 1000)) : id;
}
