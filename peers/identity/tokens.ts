/*
 * Gives out two kinds of proof: signed access and id tokens, which carry their own claims, and
 * refresh tokens, of which the database keeps only a hash. issue stores that hash and has renew
 * sign the other two, with the hash inside as origin_jti. This ties them to their session, and
 * endSessions reads it back to know which row to spare. ownerOf does not consult refresh_tokens,
 * so a signed token stays valid until it expires even when its session has ended.
 */
import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import { findPool, pools } from './pools.ts';
import type { PoolName } from './pools.ts';
import { readSecret } from './secrets.ts';
import type { User } from './user-directory.ts';

const REFRESH_MILLISECONDS = 30 * 24 * 60 * 60 * 1000;

export interface IssuedTokens {
  AccessToken: string;
  IdToken: string;
  /** Only at a sign-in: a renewal goes on with the one that it used. */
  RefreshToken?: string;
  ExpiresIn: number;
  TokenType: 'Bearer';
}

/** Whose token it is. */
export interface TokenOwner {
  pool: PoolName;
  userName: string;
}

type Claims = Record<string, unknown>;

/** Gives signed-in users their tokens, and tells whose token one is. */
export class Tokens {
  private readonly database: DatabaseSync;
  private readonly lifetimeSeconds: number;
  private readonly key: Uint8Array;

  constructor(database: DatabaseSync, lifetimeSeconds: number) {
    this.database = database;
    this.lifetimeSeconds = lifetimeSeconds;
    // The key is kept in the database, so tokens signed before a restart can still be read after
    // it.
    this.key = readSecret(database, 'token-key');
  }

  issue(user: User): IssuedTokens {
    const refreshToken = randomBytes(48).toString('base64url');
    this.database
      .prepare('INSERT INTO refresh_tokens (hash, pool, user_name, expires_at) VALUES (?, ?, ?, ?)')
      .run(hash(refreshToken), user.pool, user.userName, Date.now() + REFRESH_MILLISECONDS);
    return { ...this.renew(user, refreshToken), RefreshToken: refreshToken };
  }

  /**
   * Signs a fresh pair for a session. It does not check the refresh token, so callers first have
   * to ask ownerOfRefreshToken. The stored expiry stays as it was: a session ends 30 days after
   * the sign-in, however often it is renewed.
   */
  renew({ pool, userName, name, email }: User, refreshToken: string): IssuedTokens {
    const { userPoolId, clientId } = pools[pool];
    // Token times are in whole seconds, while the database holds milliseconds.
    const now = Math.floor(Date.now() / 1000);
    const common = {
      sub: userName,
      iss: `https://identity.local/${userPoolId}`,
      iat: now,
      exp: now + this.lifetimeSeconds,
      origin_jti: hash(refreshToken),
    };
    return {
      AccessToken: this.sign({
        ...common,
        token_use: 'access',
        client_id: clientId,
        username: userName,
      }),
      IdToken: this.sign({
        ...common,
        token_use: 'id',
        aud: clientId,
        'cognito:username': userName,
        name,
        email,
      }),
      ExpiresIn: this.lifetimeSeconds,
      TokenType: 'Bearer',
    };
  }

  ownerOfRefreshToken(token: string): TokenOwner | undefined {
    const row = this.database
      .prepare('SELECT pool, user_name FROM refresh_tokens WHERE hash = ? AND expires_at > ?')
      .get(hash(token), Date.now());
    return row && { pool: row['pool'] as PoolName, userName: String(row['user_name']) };
  }

  /** Whoever signed in before has to do so again, once his last token expired. The session of one token goes on. */
  endSessions({ pool, userName }: User, token = ''): void {
    // Without a readable token, origin_jti is missing and String makes it 'undefined'. No hash
    // equals that, so all of the user's rows go.
    this.database
      .prepare('DELETE FROM refresh_tokens WHERE pool = ? AND user_name = ? AND hash <> ?')
      .run(pool, userName, String(this.read(token)?.['origin_jti']));
  }

  /** Answers nobody for a token that is forged, expired, or of the other kind. */
  ownerOf(token: string, kind: 'id' | 'access'): TokenOwner | undefined {
    const claims = this.read(token);
    // The two kinds name their client in different claims. Unreadable claims give undefined, which
    // matches no pool.
    const pool = findPool(kind === 'id' ? claims?.['aud'] : claims?.['client_id']);
    const isValid = claims?.['token_use'] === kind && Number(claims['exp']) * 1000 > Date.now();
    return pool && isValid ? { pool, userName: String(claims['sub']) } : undefined;
  }

  private sign(claims: Claims): string {
    const content = [{ alg: 'HS256', typ: 'JWT' }, claims]
      .map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'))
      .join('.');
    return `${content}.${this.signature(content).toString('base64url')}`;
  }

  /**
   * Checks the signature before it parses the claims, and leaves expiry and kind to ownerOf.
   */
  private read(token: string): Claims | undefined {
    const [header, claims, signature = ''] = token.split('.');
    const expected = this.signature(`${header}.${claims}`);
    const given = Buffer.from(signature, 'base64url');
    // timingSafeEqual throws when the lengths differ, so they are compared first. A missing
    // signature is 0 bytes against 32 and ends here.
    return expected.length === given.length && timingSafeEqual(expected, given)
      ? (JSON.parse(Buffer.from(claims, 'base64url').toString()) as Claims)
      : undefined;
  }

  private signature(content: string): Buffer {
    return createHmac('sha256', this.key).update(content).digest();
  }
}

function hash(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
