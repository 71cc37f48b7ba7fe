const KINDS = [/[0-9]/, /[ "\\@!#$%^&*()_+\-=[\]{};':|,.<>/?]/, /[A-Z]/, /[a-z]/];

/** Whether the user pool takes a password: 8 characters, among them a digit, a sign, a capital and a small letter. */
export function checkPasswordLength(password: string | undefined): boolean {
  return !!password && password.length >= 8 && KINDS.every((kind) => kind.test(password));
}
