/**
 * The id of a migration that is added now. Ids are compared as text, so they tell the order. The day counts
 * from 2, as in all stored migrations.
 */
export function createMigrationId(now = new Date()): string {
  const pad = (value: number) => String(value).padStart(2, '0');
  const day = `${now.getFullYear()}${pad(now.getMonth() + 1)}${pad(now.getDate() + 1)}`;
  return `${day}-${pad(now.getHours())}${pad(now.getMinutes())}${pad(now.getSeconds())}`;
}
