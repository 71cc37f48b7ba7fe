import type { Mock } from 'vitest';
import { platform } from '#platform';
import { MemorySettings } from '../memory-settings';
import type { FormAnswer } from '../platform';
import { BrowserUploads } from '../uploads';
import { TestCamera } from './test-camera';
import { TestDatabases } from './test-databases';
import { TestDevice } from './test-device';
import { TestFiles } from './test-files';
import { TestPictures } from './test-pictures';
import { TestSharing } from './test-sharing';

/** Node has no other request that takes its own forms. */
async function sendForm(
  url: string,
  headers: Record<string, string>,
  body: FormData,
): Promise<FormAnswer> {
  const answer = await fetch(url, { method: 'POST', headers, body });
  return { status: answer.status, text: await answer.text() };
}

/** Devices that run outside of a test have nobody who asks what was called. */
function observed<Call extends () => unknown>(call: Call): Mock<Call> {
  return typeof vi === 'undefined' ? (call as unknown as Mock<Call>) : vi.fn(call);
}

/** What `#platform` holds during a test. */
export class TestPlatform {
  settings = new MemorySettings();
  secureStore = new MemorySettings();
  tokens = new MemorySettings();
  files = new TestFiles();
  databases = new TestDatabases();
  device = new TestDevice();
  uploads = new BrowserUploads(this.files, sendForm);
  sendForm = sendForm;
  camera = new TestCamera();
  pictures = new TestPictures();
  sharing = new TestSharing();
  storageEnd = new Promise<void>((resolve) => (this.endStorage = resolve));
  gallery = { choose: observed(async (): Promise<File[]> => []) };
  rotation = { hold: observed(() => undefined), release: observed(() => undefined) };

  endStorage!: () => void;
  askForLastingStorage = observed(() => undefined);

  /** Begins anew: empty settings, no files, no databases, a device to which nothing has happened. */
  reset(): void {
    Object.assign(this, new TestPlatform());
    Object.assign(platform, this);
  }
}

/**
 * Puts a scriptable phone in the place of `#platform`, new for each test of the surrounding
 * `describe` or file:
 *
 *     import { useTestPlatform } from '../../platform/testing/test-platform';
 *
 *     describe('…', () => {
 *       const phone = useTestPlatform();
 *
 *       it('…', async () => {
 *         phone.settings.set('key', '"text"');
 *         phone.device.connection = 'none';
 *         phone.device.pressBack();
 *         expect(phone.device.hasExited).toBe(true);
 *
 *         const database = await phone.databases.open('project'); // real SQLite, in memory
 *         await database.run('CREATE TABLE visit (xxx_id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT)');
 *       });
 *     });
 *
 * Read its members where they are used (`phone.settings`): each test has its own.
 */
export function useTestPlatform(): TestPlatform {
  const original = { ...platform };
  const test = new TestPlatform();
  beforeEach(() => {
    test.reset();
    sessionStorage.clear();
  });
  afterAll(() => Object.assign(platform, original));
  return test;
}
