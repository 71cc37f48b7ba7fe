/*
 * Checks that receiveFile measures silence from the last piece and not from the start, by feeding
 * a stubbed fetch from a stream under fake time. Three pauses of 50 s make 150 s and still
 * succeed, while a single one of 61 s fails.
 */
import { HttpRequest } from '@angular/common/http';
import { receiveFile } from './receive-file';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  { pauses: [50_000, 50_000, 50_000], outcome: 'abc' },
  { pauses: [50_000, 61_000], outcome: 'TimeoutError' },
])('waits for a large file as long as anything arrives: $outcome', async ({ pauses, outcome }) => {
  vi.useFakeTimers();
  const pieces = new TransformStream<Uint8Array, Uint8Array>();
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(pieces.readable)));
  const outcomes: unknown[] = [];
  receiveFile(new HttpRequest('GET', '/a.png')).subscribe({
    next: async (content) => outcomes.push(await content.text()),
    error: (error: Error) => outcomes.push(error.name),
  });
  const writer = pieces.writable.getWriter();
  for (const [index, pause] of pauses.entries()) {
    // The asynchronous variant also lets promises settle, so earlier pieces are read before the
    // clock moves on.
    await vi.advanceTimersByTimeAsync(pause);
    writer.write(new TextEncoder().encode('abc'[index])).catch(() => null);
  }
  writer.close().catch(() => null);
  vi.useRealTimers();
  await vi.waitFor(() => expect(outcomes).toEqual([outcome]));
});
