/*
 * Checks when the browser's store writes its setting: a short text at once, a long one after a
 * worker has compressed it. TestWorker queues the posted texts and compresses the oldest when a
 * test calls answer, so that a test decides what happens in between. The helper readStored reads
 * the setting itself, past what the service holds in memory.
 */
import { TestBed } from '@angular/core/testing';
import lzString from 'lz-string';
import type { ConfigVersion } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { ConfigLocalStorageService } from './config-local-storage.service';
import type { LoadingSettings } from './loading-settings';

const browser = useTestPlatform();

function readStored(): LoadingSettings | null {
  // The compressed text is stored as a JSON string, hence two parses around the decompression.
  // Null means that nothing is written yet.
  const stored = browser.settings.get('localStorageConfig');
  return stored && JSON.parse(lzString.decompress(JSON.parse(stored)));
}

it('stores the loading settings compressed', () => {
  TestBed.inject(ConfigLocalStorageService).setLiveMode(true);
  expect(readStored()?.loading?.liveMode).toBe(true);
});

describe('a large configuration', () => {
  /** Answers when the test says so. */
  class TestWorker {
    static texts: string[] = [];
    static answer: () => void;
    onmessage?: (event: { data: string }) => void;

    constructor() {
      TestWorker.answer = () =>
        this.onmessage?.({ data: lzString.compress(TestWorker.texts.shift() ?? '') });
    }

    postMessage(text: string): void {
      TestWorker.texts.push(text);
    }

    terminate(): void {
      TestWorker.texts = [];
    }
  }

  const large = { projectCode: 'a', tests: 'x'.repeat(60_000) } as unknown as ConfigVersion;
  let service: ConfigLocalStorageService;

  beforeEach(() => {
    // The store looks for Worker once, when it is built, so the stub has to stand before the
    // service is injected.
    vi.stubGlobal('Worker', TestWorker);
    service = TestBed.inject(ConfigLocalStorageService);
    service.setConfig('a', 'PROD', large);
  });
  afterEach(() => vi.unstubAllGlobals());

  it('is compressed aside, together with what changes meanwhile', () => {
    expect(readStored()).toBeNull();
    expect(service.getLsConfig('a', 'PROD')).toEqual(large);
    service.setLiveMode(true);
    // Two texts wait, so this answer lowers the count from 2 to 1 and is dropped: its text lacks
    // the live mode.
    TestWorker.answer();
    expect(readStored()).toBeNull();
    TestWorker.answer();
    expect(readStored()).toMatchObject({
      configs: { 'a-PROD': large },
      loading: { liveMode: true },
    });
  });

  it('does not undo what another tab wrote meanwhile', () => {
    const other = lzString.compress('{"loading":{"distanceCodeMode":"webLoading"}}');
    browser.settings.set('localStorageConfig', JSON.stringify(other));
    // This answer holds a text from before the other tab wrote, so a second one is needed before
    // both changes stand in the setting.
    TestWorker.answer();
    TestWorker.answer();
    expect(readStored()).toEqual({
      configs: { 'a-PROD': large },
      loading: { distanceCodeMode: 'webLoading' },
    });
  });

  it('is there although the page closes before', () => {
    // No answer comes here: the page has to compress the text itself before it goes.
    dispatchEvent(new Event('pagehide'));
    expect(readStored()).toMatchObject({ configs: { 'a-PROD': large } });
  });
});
