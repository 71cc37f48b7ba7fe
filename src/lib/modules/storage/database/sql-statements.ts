/** What writes SQL and brings schemas up to date. It comes with the first use of a database. */
let loaded: typeof import('./pure-sql.service') | undefined;

export async function fetchSqlStatements(): Promise<typeof import('./pure-sql.service')> {
  loaded ??= await import('./pure-sql.service');
  return loaded;
}

export function getSqlStatements(): typeof loaded {
  return loaded;
}
