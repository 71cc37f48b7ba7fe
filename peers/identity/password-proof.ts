import {
  createDiffieHellman,
  createDiffieHellmanGroup,
  createHash,
  createHmac,
  hkdfSync,
  randomBytes,
  timingSafeEqual,
} from 'node:crypto';

// The server's half of the proof (SRP) by which the provider's client shows that it knows a password
// without sending it. Names of one letter are those of the protocol.

const prime = createDiffieHellmanGroup('modp15').getPrime();
const N = BigInt(`0x${prime.toString('hex')}`);
const g = 2n;
const k = hash(toBytes(N), toBytes(g));

/** What is kept of a password, both in hexadecimal digits. */
export interface Verifier {
  salt: string;
  verifier: string;
}

/** Who proves a password: the part of the pool's identifier after its region, and the user's name. */
export interface ProofIdentity {
  poolName: string;
  userName: string;
}

/** One attempt to sign in, between its two requests. */
export interface Challenge {
  clientValue: bigint;
  serverSecret: bigint;
  /** In hexadecimal digits, as the client receives it. */
  serverValue: string;
  /** In Base64; also finds the attempt again. */
  secretBlock: string;
}

export interface Proof {
  timestamp: string;
  /** In Base64. */
  signature: string;
}

export function createVerifier(identity: ProofIdentity, password: string): Verifier {
  const salt = randomBytes(16).toString('hex');
  return { salt, verifier: deriveVerifier(identity, password, salt) };
}

export function matchesVerifier(
  identity: ProofIdentity,
  password: string,
  { salt, verifier }: Verifier,
): boolean {
  return isSame(Buffer.from(deriveVerifier(identity, password, salt)), Buffer.from(verifier));
}

/** Nothing for a value that is no number, or would make every password right. */
export function createChallenge(clientHex: string, { verifier }: Verifier): Challenge | undefined {
  const clientValue = /^[\da-f]+$/i.test(clientHex) ? BigInt(`0x${clientHex}`) : 0n;
  if (clientValue % N === 0n) {
    return undefined;
  }
  const serverSecret = BigInt(`0x${randomBytes(32).toString('hex')}`);
  const serverValue = (k * BigInt(`0x${verifier}`) + powerOfG(serverSecret)) % N;
  return {
    clientValue,
    serverSecret,
    serverValue: serverValue.toString(16),
    secretBlock: randomBytes(64).toString('base64'),
  };
}

export function isProven(
  { poolName, userName }: ProofIdentity,
  { verifier }: Verifier,
  challenge: Challenge,
  { timestamp, signature }: Proof,
): boolean {
  const { clientValue, serverSecret, serverValue, secretBlock } = challenge;
  const u = hash(toBytes(clientValue), toBytes(BigInt(`0x${serverValue}`)));
  const shared = power(clientValue * power(BigInt(`0x${verifier}`), u), serverSecret);
  const key = hkdfSync('sha256', toBytes(shared), toBytes(u), 'Caldera Derived Key', 16);
  const expected = createHmac('sha256', Buffer.from(key))
    .update(poolName + userName)
    .update(Buffer.from(secretBlock, 'base64'))
    .update(timestamp)
    .digest();
  return isSame(expected, Buffer.from(signature, 'base64'));
}

function deriveVerifier(
  { poolName, userName }: ProofIdentity,
  password: string,
  salt: string,
): string {
  const secret = createHash('sha256').update(`${poolName}${userName}:${password}`).digest();
  return powerOfG(hash(toBytes(BigInt(`0x${salt}`)), secret)).toString(16);
}

/** Each request with a password needs one. This way takes a fifth of the time, but knows no other base. */
function powerOfG(exponent: bigint): bigint {
  const exchange = createDiffieHellman(prime, Number(g));
  exchange.setPrivateKey(toBytes(exponent));
  return BigInt(`0x${exchange.generateKeys('hex')}`);
}

function power(base: bigint, exponent: bigint): bigint {
  let result = 1n;
  let square = base % N;
  for (let rest = exponent; rest > 0n; rest >>= 1n) {
    result = rest & 1n ? (result * square) % N : result;
    square = (square * square) % N;
  }
  return result;
}

function hash(...parts: Buffer[]): bigint {
  const digest = createHash('sha256').update(Buffer.concat(parts)).digest('hex');
  return BigInt(`0x${digest}`);
}

/** As the protocol hashes numbers: whole bytes, with a zero in front where the first bit is set. */
function toBytes(value: bigint): Buffer {
  const digits = value.toString(16);
  const whole = digits.length % 2 ? `0${digits}` : digits;
  return Buffer.from(parseInt(whole[0], 16) > 7 ? `00${whole}` : whole, 'hex');
}

function isSame(expected: Buffer, given: Buffer): boolean {
  return expected.length === given.length && timingSafeEqual(expected, given);
}
