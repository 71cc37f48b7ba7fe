const REFUSALS = [
  'NotAuthorizedException',
  'UserNotFoundException',
  'UserNotConfirmedException',
  'PasswordResetRequiredException',
];

const FAULTS = [
  'NetworkError',
  'InternalErrorException',
  'ServiceUnavailableException',
  'TooManyRequestsException',
];

/** The user pool did not sign the user in. */
export class CognitoAuthError extends Error {
  constructor(readonly data: unknown) {
    super('The user pool did not sign the user in');
  }

  /** The pool does not know the user, or not with this password. */
  get isRefusal(): boolean {
    return REFUSALS.includes(this.code);
  }

  /** Says nothing of the user: the pool could not be asked, or failed. */
  get isFault(): boolean {
    return FAULTS.includes(this.code) || this.data instanceof TypeError;
  }

  private get code(): string {
    return (this.data as { code?: string } | null)?.code ?? '';
  }
}
