import { platform } from '#platform';

/**
 * Answers the name of the user's own database. Users whose names differ only in accents or punctuation would all have
 * the same one: the first has it, and each of the others the next that is free.
 */
export async function findUserDatabase(name: string, user: string): Promise<string> {
  const exactName = user.normalize();
  for (let number = 1; ; number++) {
    const candidate = number === 1 ? name : `${name}_${number}`;
    if ((await claim(candidate, exactName)) === exactName) {
      return candidate;
    }
  }
}

/**
 * Gives the database to the user if it has none yet, and answers whose it is. One that can't be opened is taken for
 * his: whoever opens it next tells what is wrong.
 */
async function claim(name: string, user: string): Promise<unknown> {
  try {
    const database = await platform.databases.open(name);
    const [, , { rows }] = await database.transaction([
      { sql: 'CREATE TABLE IF NOT EXISTS xxxUser (name TEXT)' },
      {
        sql: 'INSERT INTO xxxUser SELECT ? WHERE NOT EXISTS (SELECT name FROM xxxUser)',
        parameters: [user],
      },
      { sql: 'SELECT name FROM xxxUser' },
    ]);
    return rows[0].name;
  } catch {
    return user;
  }
}
