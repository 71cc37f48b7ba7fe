import { createHash, randomUUID } from 'node:crypto';
import { createWriteStream } from 'node:fs';
import { mkdir, open, readFile, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** Contents tell their type themselves: phones call every picture a PNG. */
const FILE_TYPES = [
  { beginning: /^\x89PNG/, ending: 'png', type: 'image/png' },
  { beginning: /^\xff\xd8\xff/, ending: 'jpg', type: 'image/jpeg' },
  { beginning: /^GIF8/, ending: 'gif', type: 'image/gif' },
  { beginning: /^RIFF.{4}WEBP/s, ending: 'webp', type: 'image/webp' },
  { beginning: /^.{4}ftyp(heic|mif1)/s, ending: 'heic', type: 'image/heic' },
  { beginning: /^.{4}ftypqt/s, ending: 'mov', type: 'video/quicktime' },
  { beginning: /^.{4}ftyp/s, ending: 'mp4', type: 'video/mp4' },
  { beginning: /^\x1a\x45\xdf\xa3/, ending: 'webm', type: 'video/webm' },
  { beginning: /^/, ending: 'bin', type: 'application/octet-stream' },
];

/** A file that a request brought, once it is kept. */
export class KeptFile {
  /** What the sender calls it. */
  readonly file: string;
  readonly type: string;
  readonly size: number;
  /** What it is called here. */
  readonly name: string;

  constructor(file: string, type: string, size: number, name: string) {
    this.file = file;
    this.type = type;
    this.size = size;
    this.name = name;
  }
}

/** The pictures and videos of a project. Each is named by its content, so that one sent twice is kept once. */
export class MediaFiles {
  private readonly folder: string;

  constructor(folder: string) {
    this.folder = folder;
  }

  /** Writes the content to the disk as it arrives, and answers its name. */
  async keep(content: Readable): Promise<string> {
    await mkdir(this.folder, { recursive: true });
    const incoming = join(this.folder, randomUUID());
    const hash = createHash('sha256');
    content.on('data', (chunk) => hash.update(chunk));
    try {
      await pipeline(content, createWriteStream(incoming));
      const name = `${hash.digest('hex')}.${await findEnding(incoming)}`;
      await rename(incoming, join(this.folder, name));
      return name;
    } catch (error) {
      await rm(incoming, { force: true });
      throw error;
    }
  }

  /** The content of a file and its type, or undefined when there is none of that name. */
  async read(name: string): Promise<{ content: Buffer; type: string } | undefined> {
    const [, ending] = /^[0-9a-f]{64}\.(\w+)$/.exec(name) ?? [];
    const found = FILE_TYPES.find((fileType) => fileType.ending === ending);
    const content = found && (await readFile(join(this.folder, name)).catch(() => undefined));
    return content && { content, type: found.type };
  }
}

async function findEnding(path: string): Promise<string> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(16), 0, 16, 0);
    const beginning = buffer.toString('latin1', 0, bytesRead);
    return FILE_TYPES.find((fileType) => fileType.beginning.test(beginning))!.ending;
  } finally {
    await file.close();
  }
}
