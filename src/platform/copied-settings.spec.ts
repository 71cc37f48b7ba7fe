/*
 * Tests how settings survive a killed browser, a second tab and a full local storage. Each start
 * builds new settings on the same disk and local storage, so what is read afterwards comes from
 * these two. Which of them wins depends on the change counts they hold.
 */
import { CopiedSettings } from './copied-settings';
import { TestSettingsDisk } from './testing/test-settings-disk';

describe('CopiedSettings', () => {
  let disk: TestSettingsDisk;
  let settings: CopiedSettings;

  /** Starts the application; what is set before is there already when the disk has been read. */
  async function start(early: Record<string, string> = {}): Promise<void> {
    // Written past the settings, whose constructor is told just the keys.
    Object.entries(early).forEach(([key, text]) => localStorage.setItem(key, text));
    settings = new CopiedSettings(new Set(Object.keys(early)));
    await settings.load(disk);
    await settings.written();
  }

  /** Ends the browser before local storage has written anything since. */
  async function killAfter(work: () => void): Promise<void> {
    // Putting this snapshot back leaves local storage behind the disk, its count included.
    const written = { ...localStorage };
    work();
    await settings.written();
    localStorage.clear();
    Object.entries(written).forEach(([key, text]) => localStorage.setItem(key, text));
  }

  function fillLocalStorage(): void {
    // The methods of local storage live on the prototype. Removing still works, so an old value
    // can make way.
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('There is no room', 'QuotaExceededError');
    });
  }

  const readAll = () => Object.fromEntries(settings.keys().map((key) => [key, settings.get(key)]));

  beforeEach(() => {
    localStorage.clear();
    disk = new TestSettingsDisk();
  });

  afterEach(() => {
    vi.restoreAllMocks();
    localStorage.clear();
  });

  it('has after a kill what was set and removed before, and what the start has set since', async () => {
    localStorage.setItem('older', 'from before there was a copy');
    await start();
    settings.set('kept', 'old');
    settings.set('removed', 'text');
    await killAfter(() => {
      settings.set('kept', 'new');
      settings.remove('removed');
      settings.set('environment', 'old');
    });
    // Local storage counts 3 again and the disk 6, so the copies win: 'removed' goes and 'kept' is
    // new. The early key 'environment' is skipped and keeps its value.
    await start({ environment: 'new' });
    expect(readAll()).toEqual({
      older: 'from before there was a copy',
      kept: 'new',
      environment: 'new',
    });
  });

  it('keeps what another tab has written, although that is missing in the copy', async () => {
    await start();
    settings.set('a', 'old');
    await settings.written();
    const other = new CopiedSettings(new Set());
    // With a disk of its own, the other tab raises the shared count to 4 while the first disk
    // stays at 2. The next start therefore trusts local storage and mends the copy.
    await other.load(new TestSettingsDisk());
    other.set('a', 'new');
    await start();
    expect(readAll()).toEqual({ a: 'new' });
    await killAfter(() => settings.set('b', 'text'));
    await start();
    expect(readAll()).toEqual({ a: 'new', b: 'text' });
  });

  it('keeps on the disk alone what local storage has no room for', async () => {
    await start();
    settings.set('a', 'small');
    await settings.written();
    fillLocalStorage();
    settings.set('a', 'large');
    expect(readAll()).toEqual({ a: 'large' });
    await settings.written();
    // There is room again, but the large text still lies on the disk alone, and the restart has to
    // find it there.
    vi.restoreAllMocks();
    await start();
    expect(readAll()).toEqual({ a: 'large' });
    settings.set('a', 'small again');
    await settings.written();
    await start();
    expect(readAll()).toEqual({ a: 'small again' });
  });

  it('says so when there is no room anywhere', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    await start();
    fillLocalStorage();
    disk.isFull = true;
    settings.set('a', 'text');
    await settings.written();
    // The first set passes because its write fails later; the recorded failure is thrown by the
    // next one that needs the disk.
    expect(() => settings.set('b', 'text')).toThrow('The disk is full');
  });
});
