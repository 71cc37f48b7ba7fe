/** The parts of a path as they stand in the browser's address. */
export function parsePath(address: string): string[] {
  return address
    .split(/[?#]/)[0]
    .split('/')
    .filter(Boolean)
    .map((part) => decode(part.split(';')[0]));
}

/** Only what would end a part is written as a code. */
export function formatPath(parts: string[]): string {
  return `/${parts.map(encode).join('/')}`;
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    // Somebody typed a "%".
    return part;
  }
}

function encode(part: string): string {
  return encodeURIComponent(part)
    .replace(/%(?:40|3A|24|2C|26)/gi, decodeURIComponent)
    .replace(/[()]/g, (bracket) => (bracket === '(' ? '%28' : '%29'));
}
