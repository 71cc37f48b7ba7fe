import type { ICognitoStorage } from 'amazon-cognito-identity-js';
import type { CurrentUser } from './current-user';
import type { TokenStorage } from './token-storage';

/**
 * The tokens as one call of the provider's library sees them. It takes whoever it heard of last for the
 * current user, but while it waits for the pool, somebody else may be let in.
 */
export class CallTokens implements ICognitoStorage {
  private userName: string | null;

  constructor(
    private readonly tokens: TokenStorage,
    private readonly currentUser: CurrentUser,
  ) {
    this.userName = currentUser.name;
  }

  getItem(key: string): string | null {
    return isUserName(key) ? this.userName : this.tokens.getItem(key);
  }

  setItem(key: string, text: string): void {
    if (isUserName(key)) {
      this.userName = text;
    } else {
      this.tokens.setItem(key, text);
    }
  }

  removeItem(key: string): void {
    if (!isUserName(key)) {
      this.tokens.removeItem(key);
    } else if (this.userName) {
      this.currentUser.forget(this.userName);
    }
  }

  clear(): void {
    this.tokens.clear();
  }

  /** Makes the user of this call the one of all that follow. */
  letUserIn(): void {
    if (this.userName) {
      this.currentUser.letIn(this.userName);
    }
  }
}

function isUserName(key: string): boolean {
  return key.endsWith('.LastAuthUser');
}
