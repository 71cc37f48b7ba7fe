import type { TokenStorage } from './token-storage';

const NOBODY = '';

/**
 * Whom a project let in last. Two projects may share a pool, and yet each has its own user; one that has
 * not let in anybody yet begins with that of the other.
 */
export class CurrentUser {
  private readonly sharedKey: string;
  private readonly ownKey: string;

  constructor(
    private readonly tokens: TokenStorage,
    clientId: string,
    projectCode: string | null,
  ) {
    this.sharedKey = `CognitoIdentityServiceProvider.${clientId}.LastAuthUser`;
    this.ownKey = projectCode ? `${projectCode}/${this.sharedKey}` : this.sharedKey;
  }

  get name(): string | null {
    return (this.tokens.getItem(this.ownKey) ?? this.tokens.getItem(this.sharedKey)) || null;
  }

  letIn(name: string): void {
    this.tokens.setItem(this.sharedKey, name);
    this.tokens.setItem(this.ownKey, name);
  }

  /** His sign-in has ended for good. */
  forget(name: string): void {
    for (const key of [this.sharedKey, this.ownKey]) {
      if (this.tokens.getItem(key) === name) {
        this.tokens.setItem(key, NOBODY);
      }
    }
  }
}
