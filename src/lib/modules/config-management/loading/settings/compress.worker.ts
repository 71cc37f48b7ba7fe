/*
 * Compresses each text it receives and posts back the result.
 */
import lzString from 'lz-string';

addEventListener('message', ({ data }: MessageEvent<string>) => {
  postMessage(lzString.compress(data));
});
