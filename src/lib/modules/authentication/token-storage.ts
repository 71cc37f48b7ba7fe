import type { ICognitoStorage } from 'amazon-cognito-identity-js';
import { platform } from '#platform';

/** Where the provider's client library keeps its tokens. Each owner has its own. */
export class TokenStorage implements ICognitoStorage {
  constructor(private readonly owner: 'user' | 'designer') {}

  getItem(key: string): string | null {
    // Without a connection the library would try for seconds to renew what has expired.
    const isRenewal = key.endsWith('.refreshToken');
    const isHidden = isRenewal && platform.device.connectionType() === 'none';
    return isHidden ? null : platform.tokens.get(this.nameOf(key));
  }

  setItem(key: string, text: string): void {
    try {
      platform.tokens.set(this.nameOf(key), text);
    } catch {
      // The disk refuses for now; until it takes the token, the sign-in lasts as long as the page.
    }
  }

  removeItem(key: string): void {
    platform.tokens.remove(this.nameOf(key));
  }

  clear(): void {
    platform.tokens
      .keys()
      .filter((name) => name.startsWith(this.nameOf('')))
      .forEach((name) => platform.tokens.remove(name));
  }

  private nameOf(key: string): string {
    return `${this.owner}/${key}`;
  }
}
