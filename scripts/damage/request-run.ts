/*
 * Sends the known requests, shuffled and each with one part damaged, to servers that run inside
 * this process on a temporary copy of the projects. A request has its placeholders filled, is
 * damaged and injected, and then its answer is judged; at the end an undamaged load shows whether
 * the project survived. The requests of a round share the database and the folder, so later ones
 * meet what earlier ones changed. One seeded generator decides the order and the damage.
 */
import type { FastifyInstance, LightMyRequestResponse } from 'fastify';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDatabase } from '../../peers/database.ts';
import { Identity } from '../../peers/identity/identity.ts';
import type { User } from '../../peers/identity/user-directory.ts';
import { createPeers } from '../../peers/server.ts';
import { Random } from '../faults/random.ts';
import { damageText, damageValue, pickHostileText } from './damage.ts';
import { CODE, validRequests } from './valid-requests.ts';
import type { ValidRequest } from './valid-requests.ts';

/** What JavaScript says when a program takes something for what it isn't. */
const LINE_OF_A_PROGRAM =
  /(?:of|is|received) undefined|\[object|is not (?:a function|iterable)|cannot (?:read|convert)/i;
const projects = join(import.meta.dirname, '../../peers/projects');

/**
 * Sends each request that the servers know once, damaged, and answers what went wrong: a failure of the
 * server, a refusal without a reason, or a player that can't load its project any more.
 */
export async function sendDamagedRequests(seed: number): Promise<string[]> {
  const random = new Random(seed);
  const folder = await mkdtemp(join(tmpdir(), 'damage-'));
  const dataFile = join(folder, 'peers.sqlite');
  await cp(projects, join(folder, 'projects'), { recursive: true });
  const server = await createPeers({ dataFile, projectsFolder: join(folder, 'projects') });
  // A second connection to the server's own file, so that tokens can be issued here without a
  // sign-in.
  const database = openDatabase(dataFile);
  const identity = new Identity(database);
  const lea = identity.users.find('users', 'lea') as User;
  const faults: string[] = [];
  try {
    for (const valid of validRequests.toSorted(() => random.next() - 0.5)) {
      const values = {
        '{accessToken}': identity.tokens.issue(lea).AccessToken,
        '{secretBlock}': await beginSignIn(server),
      };
      const request = damageRequest(random, fill(valid, values));
      const answer = await server.inject(request);
      const fault = findFault(answer);
      if (fault) {
        faults.push(`${fault}: ${JSON.stringify(request).slice(0, 500)}`);
      }
    }
    const version = await loadVersion(server);
    if (!version.includes('"pages":[{')) {
      faults.push(`The project can't be loaded any more: ${version.slice(0, 200)}`);
    }
  } finally {
    database.close();
    await server.close();
    await rm(folder, { recursive: true });
  }
  return faults;
}

/**
 * Damage that the server accepts is no fault. A 400 with "id is missing" passes, a 400 with
 * "Cannot read properties of undefined" doesn't, and a 500 is a fault whatever it says.
 */
function findFault({ statusCode, body }: LightMyRequestResponse): string | undefined {
  if (statusCode < 400) {
    return undefined;
  }
  const { message } = JSON.parse(body) as { message?: string };
  const isClear = !!message && !LINE_OF_A_PROGRAM.test(message);
  return statusCode >= 500 || !isClear ? `${statusCode} ${message}` : undefined;
}

/** As a player does. */
async function loadVersion(server: FastifyInstance): Promise<string> {
  const information = await server.inject(`/config/${CODE}/get-config-info-prod/PROD?appVersion=1`);
  const { configCommitId } = information.json();
  return (await server.inject(`/config/${CODE}/get-config-by-commit/${configCommitId}`)).body;
}

/**
 * Sent undamaged, since the answer to a challenge needs a secret block that this server gave out.
 */
async function beginSignIn(server: FastifyInstance): Promise<string> {
  const { method, url, headers, body } = validRequests.find(({ headers: each }) =>
    each?.['x-amz-target'].endsWith('InitiateAuth'),
  ) as ValidRequest;
  const answer = await server.inject({ method, url, headers, payload: body });
  return answer.json().ChallengeParameters.SECRET_BLOCK;
}

/**
 * A name without a value stays as it is. Values land inside JSON strings unescaped, so they must
 * hold no quote or backslash.
 */
function fill(request: ValidRequest, values: Record<string, string>): ValidRequest {
  const text = JSON.stringify(request).replace(/\{\w+\}/g, (name) => values[name] ?? name);
  return JSON.parse(text) as ValidRequest;
}

/** Damages the address, a header, the body or its text. */
function damageRequest(
  random: Random,
  { method, url, headers, body, isForm }: ValidRequest,
): {
  method: ValidRequest['method'];
  url: string;
  headers: Record<string, string>;
  payload?: string;
} {
  // The request's own headers come last and win, so identity requests keep their content type.
  const request = {
    method,
    url,
    headers: {
      authorization: `Basic ${btoa('designer:Drawing-1')}`,
      ...(body && {
        'content-type': isForm ? 'multipart/form-data; boundary=part' : 'application/json',
      }),
      ...headers,
    } as Record<string, string>,
    payload: body && toText(body, isForm),
  };
  // With a body, 60 of 100 requests get a damaged value, 15 a damaged text, 5 a damaged header and
  // 20 a damaged address. Without one, 80 get a damaged header and 20 a damaged address.
  const place = random.next();
  if (body && place < 0.6) {
    request.payload = toText(damageValue(random, body), isForm);
  } else if (request.payload && place < 0.75) {
    request.payload = damageText(random, request.payload);
  } else if (place < 0.8) {
    const name = random.pick(Object.keys(request.headers));
    request.headers[name] = damageText(random, request.headers[name]).replace(/[^ -~]/g, '?');
  } else {
    // Separators stay with the part before them: /tag/maintenance01/update gives "/", "tag/",
    // "maintenance01/" and "update". The index starts at 1 to spare the leading slash.
    const parts = url.split(/(?<=[/=])/);
    const index = random.between(1, parts.length - 1);
    // encodeURIComponent throws on half a surrogate pair, which the hostile texts include, so
    // toWellFormed comes first. It also encodes $, which replace would otherwise take for a
    // pattern.
    const hostile = encodeURIComponent(pickHostileText(random).slice(0, 1000).toWellFormed());
    parts[index] = random.chance(0.1) ? '%E0%A4%A' : parts[index].replace(/[^/=?&]+/, hostile);
    request.url = parts.join('');
  }
  return request;
}

function toText(body: unknown, isForm = false): string {
  if (!isForm) {
    return JSON.stringify(body);
  }
  // Damage may have made the body null, which leaves just the closing boundary.
  const parts = Object.entries(body ?? {}).map(([name, value]) => {
    const file = name === 'photos' ? '; filename="a.png"\r\nContent-Type: image/png' : '';
    const text = typeof value === 'string' ? value : JSON.stringify(value);
    return `--part\r\nContent-Disposition: form-data; name="${name}"${file}\r\n\r\n${text}\r\n`;
  });
  return `${parts.join('')}--part--\r\n`;
}
