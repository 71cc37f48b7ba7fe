import { createHmac } from 'node:crypto';
import type { PoolName } from './pools.ts';
import type { User } from './user-directory.ts';

/**
 * Stands for a name that nobody has, so that nobody learns which names exist. Like a user, it always has the same salt. No
 * password is right.
 */
export function createStandIn(key: Uint8Array, pool: PoolName, name: string): User {
  const derive = (member: string) =>
    createHmac('sha256', key).update(`${member} ${pool} ${name.toLowerCase()}`).digest('hex');
  const [userName] = name.split('@');
  return {
    pool,
    userName,
    name,
    email: name,
    isTemporary: false,
    salt: derive('salt').slice(0, 32),
    verifier: derive('verifier'),
  };
}
