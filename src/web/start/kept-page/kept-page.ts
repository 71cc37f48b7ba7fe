/** The browser keeps the page of the last visit under this name, and no other (`kept-page.worker.ts`). */
export const KEPT_PAGE = 'page';

/** The next visit will begin with this page, without waiting for the network. */
export async function keepPage(): Promise<void> {
  if (navigator.serviceWorker && !navigator.serviceWorker.controller) {
    await navigator.serviceWorker.register('kept-page.worker.js');
    await navigator.serviceWorker.ready;
    await caches.delete(KEPT_PAGE);
    await renewPage();
  }
}

/** Asks whether a kept page still holds. If it runs an older player, the newer one takes its place at once. */
export async function renewPage(): Promise<void> {
  const [{ name: address }] = performance.getEntriesByType('navigation');
  const [answer, kept] = await Promise.all([fetchPage(address), caches.match(address)]);
  const [page, keptPage] = await Promise.all([answer.clone().text(), kept?.text()]);
  if (page === keptPage) {
    return;
  }
  await caches.delete(KEPT_PAGE);
  // A sign-in in front of the player, or what else the server has to say now, is not kept.
  if (findProgram(page)) {
    const cache = await caches.open(KEPT_PAGE);
    await cache.put(address, answer);
  }
  const isOutdated = keptPage && findProgram(keptPage) !== findProgram(page);
  if (isOutdated && !navigator.userActivation.hasBeenActive) {
    location.reload();
    await new Promise(() => null);
  }
}

async function fetchPage(address: string): Promise<Response> {
  const headers = { accept: 'text/html' };
  const answer = await fetch(address, { headers, cache: 'no-cache', redirect: 'manual' });
  if (answer.status >= 500) {
    throw new Error(`The page answers ${answer.status}`);
  }
  return answer;
}

function findProgram(page: string): string | undefined {
  return /main-[\w-]+\.js/.exec(page)?.[0];
}
