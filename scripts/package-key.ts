import { generateKeyPairSync } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** What signs code packages, and what phones check them with. */
export interface PackageKey {
  /** Base64, as `packageKey` in the `installation` of a phone's environment.json. */
  publicKey: string;
  /** Base64; stays on this machine. */
  privateKey: string;
}

const file = join(import.meta.dirname, '../.run/package-key.json');

/** The key of this machine, made when it is first asked for. */
export function readPackageKey(): PackageKey {
  if (!existsSync(file)) {
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, JSON.stringify(createPackageKey()), { mode: 0o600 });
  }
  return JSON.parse(readFileSync(file, 'utf8')) as PackageKey;
}

export function createPackageKey(): PackageKey {
  const { publicKey, privateKey } = generateKeyPairSync('ec', {
    namedCurve: 'P-256',
    publicKeyEncoding: { type: 'spki', format: 'der' },
    privateKeyEncoding: { type: 'pkcs8', format: 'der' },
  });
  return { publicKey: publicKey.toString('base64'), privateKey: privateKey.toString('base64') };
}
