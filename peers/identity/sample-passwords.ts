import { createHmac } from 'node:crypto';
import { openDatabase } from '../database.ts';
import { Identity } from './identity.ts';
import type { PoolName } from './pools.ts';
import { sampleUsers } from './sample-users.ts';
import { readSecret } from './secrets.ts';

/**
 * The passwords of the sample's people by their user names, without those who chose one. Everybody knows
 * those that an installation begins with: once others reach it, each person gets one of its own.
 */
export function preparePasswords(dataFile: string, isReachable: boolean): Map<string, string> {
  const database = openDatabase(dataFile);
  const identity = new Identity(database);
  const { users } = identity;
  const secret = readSecret(database, 'sample-passwords');
  const passwords = new Map<string, string>();
  for (const pool of Object.keys(sampleUsers) as PoolName[]) {
    for (const { userName, password, isTemporary } of sampleUsers[pool]) {
      const hasPassword = (each: string) => users.hasPassword(users.find(pool, userName)!, each);
      const digits = createHmac('sha256', secret).update(userName).digest('hex');
      const own = `Own-${digits.match(/.{4}/g)!.slice(0, 4).join('-')}`;
      if (isReachable && hasPassword(password)) {
        identity.setPassword(users.find(pool, userName)!, own, { isTemporary });
      }
      const current = [own, password].find(hasPassword);
      if (current) {
        passwords.set(userName, current);
      }
    }
  }
  database.close();
  return passwords;
}
