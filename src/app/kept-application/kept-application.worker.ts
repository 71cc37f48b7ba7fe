/** The addresses of all files of this version, with what each of them holds (`scripts/phone-worker.ts`). */
declare const FILES: Record<string, string>;
/** The browser keeps them under this name. */
declare const VERSION: string;

/** The types of pages do not know what a worker has that stands between them and the network. */
interface LifeEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}
interface RequestEvent extends LifeEvent {
  request: Request;
  respondWith(answer: Promise<Response>): void;
}
declare const clients: {
  claim(): Promise<void>;
  matchAll(options: object): Promise<unknown[]>;
};
declare function skipWaiting(): Promise<void>;

const PAGE = '/';
const ENVIRONMENT = '/environment.json';

// Where one file does not arrive whole, the browser drops this worker, and the one before goes on with its version.
addEventListener('install', (event) => (event as LifeEvent).waitUntil(keepAll()));

addEventListener('activate', (event) => (event as LifeEvent).waitUntil(clients.claim()));

addEventListener('fetch', (event) => {
  const { request } = event as RequestEvent;
  const { origin, pathname } = new URL(request.url);
  if (request.method === 'GET' && origin === location.origin) {
    (event as RequestEvent).respondWith(answer(event as RequestEvent, pathname));
  }
});

async function keepAll(): Promise<void> {
  const kept = await caches.open(VERSION);
  let hasOtherMachineCode = false;
  for (const [path, hash] of Object.entries(FILES)) {
    // A download that broke off goes on where it stopped.
    if (await kept.match(path)) {
      continue;
    }
    const older = await caches.match(path);
    const isSame = older && (await hashOf(older.clone())) === hash;
    hasOtherMachineCode ||= Boolean(older) && !isSame && path.endsWith('.wasm');
    await kept.put(path, isSame ? older : await fetchFile(path, hash));
  }
  await renewEnvironment().catch(() => null);
  // Pages that are open find their scripts in the older version, but machine code has the same name in each.
  if (!hasOtherMachineCode) {
    await skipWaiting();
  }
}

/** Fails unless the whole file arrives. */
function fetchFile(path: string, hash: string): Promise<Response> {
  const integrity = `sha256-${hash}`;
  // What the browser remembers of an address may be old, or damaged.
  return fetch(path, { integrity }).catch(() => fetch(path, { integrity, cache: 'reload' }));
}

async function hashOf(file: Response): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', await file.arrayBuffer());
  return btoa(String.fromCharCode(...new Uint8Array(hash)));
}

async function answer(event: RequestEvent, path: string): Promise<Response> {
  const kept = await caches.open(VERSION);
  const isPage = event.request.mode === 'navigate';
  if (isPage) {
    event.waitUntil(removeOlder());
  }
  const file = await kept.match(isPage ? PAGE : path);
  if (path === ENVIRONMENT) {
    const renewed = renewEnvironment();
    event.waitUntil(renewed.catch(() => null));
    return file ?? renewed;
  }
  return file ?? (await caches.match(path)) ?? fetch(event.request);
}

/** Who runs the site may change it at any time: the next start has what this one brings. */
async function renewEnvironment(): Promise<Response> {
  const environment = await fetch(ENVIRONMENT, { cache: 'no-cache' });
  // In place of a file that is missing, some servers send a page.
  await environment.clone().json();
  if (environment.ok) {
    const kept = await caches.open(VERSION);
    await kept.put(ENVIRONMENT, environment.clone());
  }
  return environment;
}

/** Pages that are open may still need the version with which they began. */
async function removeOlder(): Promise<void> {
  const pages = await clients.matchAll({ includeUncontrolled: true });
  if (pages.length === 0) {
    const versions = await caches.keys();
    const older = versions.slice(0, versions.indexOf(VERSION));
    await Promise.all(older.map((version) => caches.delete(version)));
  }
}
