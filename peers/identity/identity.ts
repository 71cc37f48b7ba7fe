import type { DatabaseSync } from 'node:sqlite';
import { RequestFailure } from '../failure.ts';
import { Guesses } from './guesses.ts';
import type { PoolName } from './pools.ts';
import { sampleUsers } from './sample-users.ts';
import { readSecret } from './secrets.ts';
import { createStandIn } from './stand-in.ts';
import { Tokens } from './tokens.ts';
import { UserDirectory } from './user-directory.ts';
import type { User } from './user-directory.ts';

/** Knows the users, and tells who sent a request. */
export class Identity {
  readonly users: UserDirectory;
  readonly tokens: Tokens;
  readonly guesses = new Guesses();
  private readonly standInKey: Uint8Array;

  constructor(database: DatabaseSync, tokenSeconds = 60 * 60) {
    this.standInKey = readSecret(database, 'stand-ins');
    this.users = new UserDirectory(database);
    this.tokens = new Tokens(database, tokenSeconds);
    for (const pool of Object.keys(sampleUsers) as PoolName[]) {
      sampleUsers[pool].forEach((user) => this.users.add(pool, user));
    }
  }

  /** Answers the user of a name, or somebody whose password nobody knows. */
  findOrPretend(pool: PoolName, name: string): User {
    return this.users.find(pool, name) ?? createStandIn(this.standInKey, pool, name);
  }

  /** Ends what was begun with the old password, but for the session of a token. */
  setPassword(
    user: User,
    password: string,
    { isTemporary = false, keptToken = '' }: { isTemporary?: boolean; keptToken?: string } = {},
  ): void {
    this.users.setPassword(user, password, isTemporary);
    this.tokens.endSessions(user, keptToken);
  }

  /** Lets a request with HTTP Basic credentials wait when many passwords were tried for its name. */
  async slowDown(authorization: string | undefined): Promise<void> {
    const credentials = readBasic(authorization);
    if (credentials) {
      await this.guesses.slowDown(splitCredentials(credentials).name, credentials);
    }
  }

  /**
   * The user whom an "Authorization" header names, by an identity token or by HTTP Basic credentials.
   * Nobody is known by a token of the other pool, nor by a password that has yet to be replaced.
   */
  findSender(authorization: string | undefined, pool: PoolName): User | undefined {
    const credentials = readBasic(authorization);
    return credentials
      ? this.findByCredentials(credentials, pool)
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
    const { name, password } = splitCredentials(credentials);
    const user = this.findOrPretend(pool, name);
    const isRight = this.users.hasPassword(user, password) && !user.isTemporary;
    this.guesses.note(name, isRight, credentials);
    return isRight ? user : undefined;
  }
}

function readBasic(authorization = ''): string | undefined {
  const [, text] = /^Basic (.+)$/i.exec(authorization) ?? [];
  return text && Buffer.from(text, 'base64').toString();
}

function splitCredentials(credentials: string): { name: string; password: string } {
  const [name, ...password] = credentials.split(':');
  return { name, password: password.join(':') };
}
