/*
 * Keeps keys and texts in IndexedDB, either in the clear or sealed with AES-GCM. The shared base
 * class repeats a failed write once when spare room could be given up, and leaves reading and the
 * single try to its subclasses. Tokens and other secrets lie in one store, told apart by a prefix
 * that callers don't see. One device key, loaded at the first need and then shared, seals them
 * all.
 */
import { openDisk, writeToDisk } from './disk';
import type { SealedText } from './disk';
import type { SettingsDisk } from './settings-writer';
import type { SpareRoom } from './spare-room';

/** Writes what the application has taken already, into the spare room if there is no other. */
abstract class CommonSettingsDisk implements SettingsDisk {
  constructor(private readonly spareRoom?: SpareRoom) {}

  get shortage(): unknown {
    return this.spareRoom?.shortage;
  }

  async write(changes: ReadonlyMap<string, string | null>): Promise<void> {
    try {
      await this.writeOnce(changes);
    } catch (error) {
      // Without spare room, or when it is used up, the first error goes on to the caller. An error
      // of the second try does so too.
      if (!(await this.spareRoom?.giveUp(error))) {
        throw error;
      }
      await this.writeOnce(changes);
    }
  }

  abstract read(): Promise<Map<string, string>>;
  protected abstract writeOnce(changes: ReadonlyMap<string, string | null>): Promise<void>;
}

/** Settings in the clear. */
export class PlainSettingsDisk extends CommonSettingsDisk {
  /** Answers all texts, or those whose keys begin so. */
  override async read(beginning = ''): Promise<Map<string, string>> {
    const { store } = (await openDisk()).transaction('settings');
    // For 'ab' this takes 'ab' and 'ab1', but not 'ac'.
    const range = IDBKeyRange.bound(beginning, `${beginning}\uffff`);
    // Both requests start in one transaction and answer in the order of the keys, so equal indexes
    // belong together.
    const [keys, texts] = await Promise.all([store.getAllKeys(range), store.getAll(range)]);
    return new Map(keys.map((key, index) => [key, texts[index]]));
  }

  protected override writeOnce(changes: ReadonlyMap<string, string | null>): Promise<void> {
    return writeToDisk('settings', changes);
  }
}

/** What the names of tokens begin with on the disk. Other secrets can be removed all at once. */
const TOKEN_PREFIX = 'tokens/';

/** Settings encrypted with a key of this device that no script can read out. */
export class SealedSettingsDisk extends CommonSettingsDisk {
  private readonly prefix: string;

  constructor(content: 'secrets' | 'tokens', spareRoom?: SpareRoom) {
    super(spareRoom);
    this.prefix = content === 'tokens' ? TOKEN_PREFIX : '';
  }

  override async read(): Promise<Map<string, string>> {
    const { store } = (await openDisk()).transaction('secrets');
    const [names, sealed] = await Promise.all([store.getAllKeys(), store.getAll()]);
    const texts = new Map<string, string>();
    for (const [index, name] of names.entries()) {
      if (name.startsWith(TOKEN_PREFIX) !== (this.prefix === TOKEN_PREFIX)) {
        continue;
      }
      // This stands outside the try: without a key the whole read fails, instead of leaving out
      // every value as unreadable. No key is made when no name matches.
      const key = await openDeviceKey();
      try {
        const text = await this.unseal(key, name, sealed[index]);
        texts.set(name.slice(this.prefix.length), text);
      } catch {
        console.error('A secure value can no longer be read and is left out', name);
      }
    }
    return texts;
  }

  protected override async writeOnce(changes: ReadonlyMap<string, string | null>): Promise<void> {
    const key = await openDeviceKey();
    const sealing = [...changes].map(
      async ([ownName, text]): Promise<[string, SealedText | null]> => {
        const name = this.prefix + ownName;
        return [name, text === null ? null : await this.seal(key, name, text)];
      },
    );
    // All sealing ends before the write begins, so a failure there leaves the disk as it was.
    await writeToDisk('secrets', await Promise.all(sealing));
  }

  private async seal(key: CryptoKey, name: string, text: string): Promise<SealedText> {
    // AES-GCM must not use the same start twice with one key, so each sealing draws a new one and
    // keeps it beside the content for unsealing.
    const start = crypto.getRandomValues(new Uint8Array(12));
    const bytes = new TextEncoder().encode(text);
    return { start, content: await crypto.subtle.encrypt(this.method(name, start), key, bytes) };
  }

  private async unseal(
    key: CryptoKey,
    name: string,
    { start, content }: SealedText,
  ): Promise<string> {
    return new TextDecoder().decode(
      await crypto.subtle.decrypt(this.method(name, start), key, content),
    );
  }

  /** The name is part of the seal, so a value never passes for another one. */
  private method(name: string, start: Uint8Array<ArrayBuffer>): AesGcmParams {
    return { name: 'AES-GCM', iv: start, additionalData: new TextEncoder().encode(name) };
  }
}

let deviceKey: Promise<CryptoKey> | null = null;

function openDeviceKey(): Promise<CryptoKey> {
  if (!deviceKey) {
    deviceKey = loadDeviceKey();
    // A failed load is forgotten so that the next call tries again. Those already waiting still
    // get the error.
    deviceKey.catch(() => (deviceKey = null));
  }
  return deviceKey;
}

async function loadDeviceKey(): Promise<CryptoKey> {
  const disk = await openDisk();
  const stored = await disk.get('device', 'secretsKey');
  if (stored instanceof CryptoKey) {
    return stored;
  }
  // The key is made before the transaction opens, which would otherwise end by itself during the
  // wait.
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  // Another tab may have made one meanwhile, and sealed something with it.
  const { store, done } = disk.transaction('device', 'readwrite');
  const first = await store.get('secretsKey');
  if (!(first instanceof CryptoKey)) {
    await store.put(key, 'secretsKey');
  }
  // Nothing may be sealed before the key is stored for good, or it could be unreadable after the
  // next start.
  await done;
  return first instanceof CryptoKey ? first : key;
}
