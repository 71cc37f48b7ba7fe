/** The user name or the password is missing. */
export class NoCredentialsError extends Error {
  constructor() {
    super('The user name or the password is missing');
  }
}
