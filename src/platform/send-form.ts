import type { SendForm } from './platform';

/** After so long without any progress, an upload is lost. */
const LONGEST_SILENCE = 60_000;

/** `fetch` could not tell that an upload moves. */
export const sendForm: SendForm = (url, headers, form) =>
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
