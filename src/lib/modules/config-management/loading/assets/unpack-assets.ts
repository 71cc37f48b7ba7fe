/** A file of an archive, by its bare name. */
export interface AssetFile {
  name: string;
  content: Blob;
}

/** Blobs carry their type to the page, which shows no vector image without it. */
const MEDIA_TYPES: Record<string, string> = {
  gif: 'image/gif',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  mp4: 'video/mp4',
  png: 'image/png',
  svg: 'image/svg+xml',
  webp: 'image/webp',
};

/** Fetches what unpacks archives: best while the archive is still on its way. */
export function fetchUnzip(): Promise<typeof import('./unzip')> {
  return import('./unzip');
}

/** The files of a ZIP archive. Their folders are left out: a name of the archive never becomes a path. */
export async function unpackAssets(archive: Blob): Promise<AssetFile[]> {
  const [{ unzip }, bytes] = await Promise.all([fetchUnzip(), archive.arrayBuffer()]);
  const entries = await new Promise<Record<string, Uint8Array>>((resolve, reject) =>
    unzip(new Uint8Array(bytes), (error, files) => (error ? reject(error) : resolve(files))),
  );
  return Object.entries(entries)
    .map(([path, content]) => {
      const name = path.slice(path.lastIndexOf('/') + 1);
      const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
      const type = MEDIA_TYPES[extension] ?? '';
      return { name, content: new Blob([content as Uint8Array<ArrayBuffer>], { type }) };
    })
    .filter(({ name }) => name !== '');
}
