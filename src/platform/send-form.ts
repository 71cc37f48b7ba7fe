import type { SendForm } from './platform';

/** After so long without any progress, an upload is lost. */
const LONGEST_SILENCE = 60_000;

/** `fetch` could not tell that an upload moves. */
export const sendForm: SendForm = (url, headers, form) =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    let silence: ReturnType<typeof setTimeout>;
    const restart = () => {
      clearTimeout(silence);
      silence = setTimeout(() => request.abort(), LONGEST_SILENCE);
    };
    request.open('POST', url);
    Object.entries(headers).forEach(([name, value]) => request.setRequestHeader(name, value));
    request.upload.onprogress = restart;
    request.onprogress = restart;
    request.onloadend = () => clearTimeout(silence);
    request.onload = () => resolve({ status: request.status, text: request.responseText });
    request.onerror = () => reject(new Error('The connection is lost'));
    request.onabort = () => reject(new Error('The upload makes no progress'));
    restart();
    request.send(form);
  });
