import type { DatabaseSync } from 'node:sqlite';
import { RequestFailure } from '../failure.ts';
import type { PoolName } from './pools.ts';
import { sampleUsers } from './sample-users.ts';
import { Tokens } from './tokens.ts';
import { UserDirectory } from './user-directory.ts';
import type { User } from './user-directory.ts';

/** Knows the users, and tells who sent a request. */
export class Identity {
  readonly users: UserDirectory;
  readonly tokens: Tokens;

  constructor(database: DatabaseSync, tokenSeconds = 60 * 60) {
    this.users = new UserDirectory(database);
    this.tokens = new Tokens(database, tokenSeconds);
    for (const pool of Object.keys(sampleUsers) as PoolName[]) {
      sampleUsers[pool].forEach((user) => this.users.add(pool, user));
    }
  }

  /**
   * The user whom an "Authorization" header names, by an identity token or by HTTP Basic credentials.
   * Nobody is known by a token of the other pool, nor by a password that has yet to be replaced.
   */
  findSender(authorization: string | undefined, pool: PoolName): User | undefined {
    const basic = /^Basic (.+)$/i.exec(authorization ?? '');
    return basic
      ? this.findByCredentials(Buffer.from(basic[1], 'base64').toString(), pool)
      : this.findByToken(authorization ?? '', pool);
  }

  /** Like `findSender`, but refuses the request of anybody else. */
  requireSender(authorization: string | undefined, pool: PoolName): User {
    const user = this.findSender(authorization, pool);
    if (!user) {
      throw new RequestFailure(401, 'NotAuthorizedException', 'sign in first');
    }
    return user;
  }

  private findByToken(token: string, pool: PoolName): User | undefined {
    const owner = this.tokens.ownerOf(token, 'id');
    return owner?.pool === pool ? this.users.find(pool, owner.userName) : undefined;
  }

  private findByCredentials(credentials: string, pool: PoolName): User | undefined {
    const end = credentials.indexOf(':');
    const user = this.users.find(pool, credentials.slice(0, end));
    const isRight = user && !user.isTemporary;
    return isRight && this.users.hasPassword(user, credentials.slice(end + 1)) ? user : undefined;
  }
}
