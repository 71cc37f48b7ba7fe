import type { Disk, SealedText } from './disk';
import type { SettingsDisk } from './kept-settings';

/** Settings in the clear. */
export class PlainSettingsDisk implements SettingsDisk {
  constructor(private readonly disk: Disk) {}

  async read(): Promise<Map<string, string>> {
    const transaction = this.disk.transaction('settings');
    const [keys, texts] = await Promise.all([
      transaction.store.getAllKeys(),
      transaction.store.getAll(),
    ]);
    return new Map(keys.map((key, index) => [key, texts[index]]));
  }

  async write(changes: ReadonlyMap<string, string | null>): Promise<void> {
    const { store, done } = this.disk.transaction('settings', 'readwrite', {
      durability: 'strict',
    });
    const writes = [...changes].map(([key, text]) =>
      text === null ? store.delete(key) : store.put(text, key),
    );
    await Promise.all([...writes, done]);
  }
}

/** Settings encrypted with a key of this device that no script can read out. */
export class SealedSettingsDisk implements SettingsDisk {
  private key: Promise<CryptoKey> | null = null;

  constructor(private readonly disk: Disk) {}

  async read(): Promise<Map<string, string>> {
    const { store } = this.disk.transaction('secrets');
    const [names, sealed] = await Promise.all([store.getAllKeys(), store.getAll()]);
    const texts = new Map<string, string>();
    for (const [index, name] of names.entries()) {
      try {
        texts.set(name, await this.unseal(name, sealed[index]));
      } catch {
        console.error('A secure value can no longer be read and is left out', name);
      }
    }
    return texts;
  }

  async write(changes: ReadonlyMap<string, string | null>): Promise<void> {
    const sealed = await Promise.all(
      [...changes].map(async ([name, text]) => {
        return { name, value: text === null ? null : await this.seal(name, text) };
      }),
    );
    const { store, done } = this.disk.transaction('secrets', 'readwrite', { durability: 'strict' });
    const writes = sealed.map(({ name, value }) =>
      value === null ? store.delete(name) : store.put(value, name),
    );
    await Promise.all([...writes, done]);
  }

  private async seal(name: string, text: string): Promise<SealedText> {
    const start = crypto.getRandomValues(new Uint8Array(12));
    const content = await crypto.subtle.encrypt(
      this.method(name, start),
      await this.deviceKey(),
      new TextEncoder().encode(text),
    );
    return { start, content };
  }

  private async unseal(name: string, { start, content }: SealedText): Promise<string> {
    const text = await crypto.subtle.decrypt(
      this.method(name, start),
      await this.deviceKey(),
      content,
    );
    return new TextDecoder().decode(text);
  }

  /** The name is part of the seal, so a value never passes for another one. */
  private method(name: string, start: Uint8Array<ArrayBuffer>): AesGcmParams {
    return { name: 'AES-GCM', iv: start, additionalData: new TextEncoder().encode(name) };
  }

  private deviceKey(): Promise<CryptoKey> {
    this.key ??= this.loadKey();
    return this.key;
  }

  private async loadKey(): Promise<CryptoKey> {
    const stored = await this.disk.get('device', 'secretsKey');
    if (stored instanceof CryptoKey) {
      return stored;
    }
    const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ]);
    await this.disk.put('device', key, 'secretsKey');
    return key;
  }
}
