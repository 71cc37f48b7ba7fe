/** Holds a folder for each database, among the private files of this origin. */
export const DATABASES_FOLDER = 'databases';

export function folderName(database: string): string {
  return encodeURIComponent(database);
}

/** Only one tab at a time works with a database. */
export function lockName(database: string): string {
  return `database ${database}`;
}
