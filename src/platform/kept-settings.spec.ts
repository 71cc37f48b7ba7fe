/*
 * Tests settings that answer from memory and reach the disk later. A fresh disk with one old text
 * is loaded before each test, and written() is awaited before the disk is looked at.
 */
import { KeptSettings } from './kept-settings';
import { TestSettingsDisk } from './testing/test-settings-disk';

describe('KeptSettings', () => {
  let disk: TestSettingsDisk;
  let settings: KeptSettings;

  beforeEach(async () => {
    disk = new TestSettingsDisk();
    disk.texts.set('old', 'text');
    settings = new KeptSettings();
    await settings.load(disk);
  });

  it('answers at once and writes the changes of one turn together', async () => {
    settings.set('new', 'first');
    settings.set('new', 'last');
    settings.remove('old');
    expect([settings.get('new'), settings.get('old')]).toEqual(['last', null]);
    await settings.written();
    expect([...disk.texts]).toEqual([['new', 'last']]);
    expect(disk.writes).toBe(1);
  });

  it('writes what changes during a write', async () => {
    settings.set('a', '1');
    // Lets one turn pass, so that the second change is not gathered with the first.
    await Promise.resolve();
    settings.set('a', '2');
    await settings.written();
    expect(disk.texts.get('a')).toBe('2');
  });

  it('says when the disk refuses, and writes everything once there is room', async () => {
    // The fake clock lets the test run through the waiting time before a new attempt.
    vi.useFakeTimers();
    const log = vi.spyOn(console, 'error').mockReturnValue();
    disk.isFull = true;
    settings.set('a', '1');
    await settings.written();
    // The value is kept although the call throws: 'b' is on the disk in the end.
    expect(() => settings.set('b', '2')).toThrow('The disk is full');
    settings.remove('old');
    await settings.written();
    disk.isFull = false;
    // No further change is made here; the passing of time alone brings the write.
    await vi.runAllTimersAsync();
    expect([...disk.texts]).toEqual([
      ['a', '1'],
      ['b', '2'],
    ]);
    expect(() => settings.set('c', '3')).not.toThrow();
    log.mockRestore();
    vi.useRealTimers();
  });
});
