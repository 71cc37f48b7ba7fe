import { createHash, randomInt } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import { createVerifier, matchesVerifier } from './password-proof.ts';
import type { ProofIdentity, Verifier } from './password-proof.ts';
import { pools } from './pools.ts';
import type { PoolName } from './pools.ts';

const CODE_MILLISECONDS = 60 * 60 * 1000;
const CODE_ATTEMPTS = 5;
/** Without those that are easily taken for another one. */
const CODE_SIGNS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

export interface User extends Verifier {
  pool: PoolName;
  userName: string;
  name: string;
  email: string;
  /** The password was given to the user, who replaces it at the first sign-in. */
  isTemporary: boolean;
}

export interface NewUser extends Pick<User, 'userName' | 'name' | 'email' | 'isTemporary'> {
  password: string;
}

/** The users of both pools, with what is needed to check their passwords. */
export class UserDirectory {
  private readonly database: DatabaseSync;

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  /** Users also go by their address. */
  find(pool: PoolName, name: string): User | undefined {
    const row = this.database
      .prepare('SELECT * FROM users WHERE pool = ? AND (user_name = ? OR lower(email) = lower(?))')
      .get(pool, name, name);
    return (
      row && {
        pool,
        userName: String(row['user_name']),
        name: String(row['name']),
        email: String(row['email']),
        isTemporary: row['is_temporary'] === 1,
        salt: String(row['salt']),
        verifier: String(row['verifier']),
      }
    );
  }

  /** A user who is known already stays as he is. */
  add(pool: PoolName, { userName, name, email, isTemporary, password }: NewUser): void {
    if (this.find(pool, userName)) {
      return;
    }
    const { salt, verifier } = createVerifier(proofIdentity(pool, userName), password);
    this.database
      .prepare(
        `INSERT INTO users (pool, user_name, name, email, is_temporary, salt, verifier)
         VALUES (?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(pool, userName, name, email, Number(isTemporary), salt, verifier);
  }

  hasPassword(user: User, password: string): boolean {
    return matchesVerifier(proofIdentity(user.pool, user.userName), password, user);
  }

  /** Also ends a code that was asked for. */
  setPassword({ pool, userName }: User, password: string, isTemporary = false): void {
    const { salt, verifier } = createVerifier(proofIdentity(pool, userName), password);
    this.database
      .prepare(
        `UPDATE users SET salt = ?, verifier = ?, is_temporary = ?, code_hash = NULL
         WHERE pool = ? AND user_name = ?`,
      )
      .run(salt, verifier, Number(isTemporary), pool, userName);
  }

  /** Answers the code with which the user may choose a new password, for an hour. */
  createCode({ pool, userName }: User): string {
    const code = Array.from({ length: 12 }, () => CODE_SIGNS[randomInt(CODE_SIGNS.length)]).join(
      '',
    );
    this.database
      .prepare(
        `UPDATE users SET code_hash = ?, code_expires_at = ?, code_attempts = 0
         WHERE pool = ? AND user_name = ?`,
      )
      .run(hashCode(code), Date.now() + CODE_MILLISECONDS, pool, userName);
    return code;
  }

  /** Each look counts, so that nobody finds the code by trying them all. */
  hasCode({ pool, userName }: User, code: string): boolean {
    const row = this.database
      .prepare(
        `UPDATE users SET code_attempts = code_attempts + 1 WHERE pool = ? AND user_name = ?
         RETURNING code_hash, code_expires_at, code_attempts`,
      )
      .get(pool, userName);
    return (
      row?.['code_hash'] === hashCode(code.trim().toUpperCase()) &&
      Number(row['code_expires_at']) > Date.now() &&
      Number(row['code_attempts']) <= CODE_ATTEMPTS
    );
  }
}

export function proofIdentity(pool: PoolName, userName: string): ProofIdentity {
  return { poolName: pools[pool].userPoolId.split('_')[1], userName };
}

function hashCode(code: string): string {
  return createHash('sha256').update(code).digest('hex');
}
