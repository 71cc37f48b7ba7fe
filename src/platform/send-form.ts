import type { FormAnswer, SendForm } from './platform';

/** After so long without any progress, an upload is lost. */
const LONGEST_SILENCE = 60_000;

/** In bytes for each millisecond. What leaves more slowly has stopped. */
const SLOWEST_UPLOAD = 10;

export const sendForm: SendForm = (url, headers, form, redirect = 'follow') =>
  redirect === 'manual' ? sendToAddress(url, headers, form) : follow(url, headers, form);

/** Only `fetch` can do without redirections, but it can't tell that an upload moves. */
async function sendToAddress(
  url: string,
  headers: Record<string, string>,
  body: FormData,
): Promise<FormAnswer> {
  const sizes = [...body.values()].map((value) => (value instanceof Blob ? value.size : 0));
  const bytes = sizes.reduce((sum, size) => sum + size, 0);
  const signal = AbortSignal.timeout(LONGEST_SILENCE + bytes / SLOWEST_UPLOAD);
  const answer = await fetch(url, { method: 'POST', headers, body, redirect: 'manual', signal });
  if (answer.type === 'opaqueredirect') {
    throw new Error('The server leads elsewhere with the form');
  }
  return { status: answer.status, text: await answer.text() };
}

const follow: SendForm = (url, headers, form) =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', url);
    Object.entries(headers).forEach(([name, value]) => request.setRequestHeader(name, value));
    request.onload = () => resolve({ status: request.status, text: request.responseText });
    request.onerror = () => reject(new Error('The connection is lost'));
    request.onabort = request.ontimeout = () => reject(new Error('The upload makes no progress'));
    if ([...form.values()].some((value) => value instanceof Blob)) {
      abortAfterSilence(request);
    } else {
      // A form without files leaves at once, and to follow it takes longer than that.
      request.timeout = LONGEST_SILENCE;
    }
    request.send(form);
  });

function abortAfterSilence(request: XMLHttpRequest): void {
  let lastProgress = Date.now();
  const noteProgress = () => (lastProgress = Date.now());
  // A timer for each progress would slow down uploads.
  const watch = setInterval(() => {
    if (Date.now() - lastProgress >= LONGEST_SILENCE) {
      request.abort();
    }
  }, LONGEST_SILENCE / 10);
  request.upload.onprogress = noteProgress;
  request.onprogress = noteProgress;
  request.onloadend = () => clearInterval(watch);
}
