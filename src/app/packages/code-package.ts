// What builds packages runs this file as it stands, so it holds nothing but plain TypeScript.

/** A build of the player library that the phone's shell runs. */
export interface CodePackage {
  /** Letters, digits, ".", "_" and "-": it becomes the name of a file. */
  versionId: string;
  /** A CommonJS module. */
  code: string;
}

const ALGORITHM = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' };
const HEADER = /^\/\/ version ([\w.-]+) signature ([\w+/=]+)\n/;

/** The text of a package, which names its version and is signed as a whole. */
export async function signPackage(
  codePackage: CodePackage,
  privateKey: Uint8Array<ArrayBuffer>,
): Promise<string> {
  const key = await crypto.subtle.importKey('pkcs8', privateKey, ALGORITHM, false, ['sign']);
  const signature = await crypto.subtle.sign(ALGORITHM, key, signedContent(codePackage));
  const base64 = btoa(String.fromCharCode(...new Uint8Array(signature)));
  return `// version ${codePackage.versionId} signature ${base64}\n${codePackage.code}`;
}

/** Fails unless the text is a whole package, signed with the key that belongs to this public one. */
export async function openPackage(text: string, publicKey: string): Promise<CodePackage> {
  const [header, versionId, signature] = HEADER.exec(text) ?? [];
  if (!header) {
    throw new Error('This is no code package');
  }
  const codePackage = { versionId, code: text.slice(header.length) };
  const key = await crypto.subtle.importKey('spki', fromBase64(publicKey), ALGORITHM, false, [
    'verify',
  ]);
  const isGenuine = await crypto.subtle.verify(
    ALGORITHM,
    key,
    fromBase64(signature),
    signedContent(codePackage),
  );
  if (!isGenuine) {
    throw new Error(`The signature of the code package ${versionId} does not fit`);
  }
  return codePackage;
}

function signedContent({ versionId, code }: CodePackage): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(`${versionId}\n${code}`);
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
