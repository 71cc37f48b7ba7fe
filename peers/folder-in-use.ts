import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

/** Held until the program ends, however it does. */
const claims: DatabaseSync[] = [];

/**
 * Keeps a second server out of a folder: each keeps to itself what it knows of the tables. One that was just stopped may
 * still answer for a few seconds, given in milliseconds.
 */
export async function claimFolder(folder: string, patience = 6000): Promise<void> {
  const claim = new DatabaseSync(join(folder, 'in-use'), { timeout: patience });
  try {
    claim.exec('BEGIN EXCLUSIVE');
  } catch (failure) {
    claim.close();
    const { message } = failure as Error;
    throw message === 'database is locked'
      ? new Error(`Another server works with the data in ${folder}. Stop that one first.`)
      : failure;
  }
  claims.push(claim);
}
