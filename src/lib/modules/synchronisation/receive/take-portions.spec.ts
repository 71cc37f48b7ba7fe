/*
 * Checks the sizes of portions under fake timers: advancing the clock between two portions plays
 * the part of the storing whose time takePortions measures.
 */
import type { ElementToCreateLocaly } from '#lib/synchronisation/plan/sync-plan';
import { takePortions } from './take-portions';

describe('takePortions', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  const createElements = (count: number, files: string[] = []) =>
    Array.from(
      { length: count },
      (_, index) =>
        ({
          elementFromWeb: { api_id: index },
          filesToDownload: { photos: [files] },
        }) as unknown as ElementToCreateLocaly,
    );

  // At 0.5 ms a document, the first 100 take 50 ms, so the next portion holds 100 * 100 / 50 = 200
  // and takes 100 ms. At 4 ms the same sum gives 25, but the limit doesn't fall below 100
  // documents, hence 400 ms.
  it.each([
    { device: 'a quick device', milliseconds: 0.02, longest: 100 },
    { device: 'a slow device', milliseconds: 0.5, longest: 100 },
    { device: 'a device that can hardly store them', milliseconds: 4, longest: 400 },
  ])('keeps $device busy for a moment only', ({ milliseconds, longest }) => {
    const elements = createElements(10_000);
    const stored: ElementToCreateLocaly[] = [];
    const times: number[] = [];
    for (const portion of takePortions(elements)) {
      const time = portion.length * milliseconds;
      vi.advanceTimersByTime(time);
      times.push(time);
      stored.push(...portion);
    }
    expect(stored).toEqual(elements);
    expect(Math.max(...times)).toBeLessThanOrEqual(longest);
    // Each portion costs a wait for the disk.
    expect(times.slice(2, -1).every((time) => time > longest / 3)).toBe(true);
  });

  // With two files each, 25 documents reach the limit of 50 files, long before the starting limit
  // of 100 documents.
  it('lets few files wait for their documents', () => {
    const [portion] = takePortions(createElements(100, ['a.jpg', 'a-small.jpg']));
    expect(portion).toHaveLength(25);
  });
});
