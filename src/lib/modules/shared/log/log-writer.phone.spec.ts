/*
 * Runs the phone's log writer on the files of a test platform, where reading and writing end later
 * than the call that logs. So the tests await whenRead before they look at entries or count
 * writes, and ask the file again and again until a write has landed.
 */
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { LogWriter } from './log-writer.phone';

const FILE = 'app/synchronized-logs.txt';
const phone = useTestPlatform();

beforeEach(() => {
  // The texts of both logs hang on globalThis; left there, the next test would start with the
  // entries of this one.
  delete (globalThis as { deviceLogFiles?: unknown }).deviceLogFiles;
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
});
afterEach(() => vi.restoreAllMocks());

const messagesOnDisk = async () => {
  const text = (await (await phone.files.read(FILE))?.text()) ?? '';
  return (JSON.parse(text) as { message: string }[]).map((entry) => entry.message);
};

it('appends to what earlier runs wrote, also before that is read', async () => {
  await phone.files.write(FILE, new Blob(['[{"code":null,"timestamp":1,"message":"old"}]']));
  LogWriter.writeLog('Info', 'new');
  await LogWriter.whenRead();
  expect(LogWriter.getAll('synchronized', null)).toMatchObject([
    { message: 'old' },
    { message: 'new', deviceOs: 'Android', deviceLanguage: 'en-US' },
  ]);
  await vi.waitFor(async () => expect(await messagesOnDisk()).toEqual(['old', 'new']));
});

it('writes the entries that come during a write together', async () => {
  await LogWriter.whenRead();
  const write = vi.spyOn(phone.files, 'write');
  for (let number = 0; number < 50; number++) {
    LogWriter.writeLog('Info', String(number));
  }
  await vi.waitFor(async () => expect(await messagesOnDisk()).toHaveLength(50));
  // The first entry starts a write at once. The other 49 come while it is pending and go into the
  // next one, which makes two.
  expect(write.mock.calls.length).toBeLessThan(3);
});
