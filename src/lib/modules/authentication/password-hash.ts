/** As slow as a password needs, and still a moment for the one who signs in. */
const ITERATIONS = 600_000;

/** The algorithm with its iterations, the salt of 16 bytes and the hash of 32, both in Base64. */
const FORM = /^\$pbkdf2-sha256\$i=([1-9]\d*)\$([A-Za-z0-9+/]{22}==)\$([A-Za-z0-9+/]{43}=)$/;

/** What may be kept of a password: one text that tells how to check it, but not what it is. */
export async function hashPassword(password: string): Promise<string> {
  const salt = crypto.getRandomValues(new Uint8Array(16));
  const hash = await deriveHash(password, salt, ITERATIONS);
  return `$pbkdf2-sha256$i=${ITERATIONS}$${toBase64(salt)}$${hash}`;
}

/** Any other text than a hash matches no password. */
export async function matchesHash(password: string, text: string): Promise<boolean> {
  const parts = FORM.exec(text);
  if (!parts) {
    return false;
  }
  const [, iterations, salt, hash] = parts;
  return (await deriveHash(password, fromBase64(salt), Number(iterations))) === hash;
}

async function deriveHash(
  password: string,
  salt: Uint8Array<ArrayBuffer>,
  iterations: number,
): Promise<string> {
  const bytes = new TextEncoder().encode(password);
  const key = await crypto.subtle.importKey('raw', bytes, 'PBKDF2', false, ['deriveBits']);
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations };
  return toBase64(new Uint8Array(await crypto.subtle.deriveBits(algorithm, key, 256)));
}

function toBase64(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
