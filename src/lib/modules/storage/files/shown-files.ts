import { from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { platform } from '#platform';
import type { MediaAddress } from './media-value';

const QUALITY = 85;

interface ShownFile {
  url: string;
  address: MediaAddress;
}

/**
 * Addresses under which the page shows contents. The browser keeps the content of each address that it
 * gave, so what is shown again has the same one.
 */
export class ShownFiles {
  /** By file name, or by content for captures, which have no name yet; then by longest side. */
  private readonly shown = new Map<string | Blob, Map<number, ShownFile>>();

  /** `sanitize` makes of an address one that the page may use. */
  constructor(private readonly sanitize: (url: string) => MediaAddress) {}

  /**
   * Emits the address of the content. With a longest side, it leads to a small copy of a larger
   * picture: thirty pictures of a good camera would fill the memory.
   */
  show(key: string | Blob, content: Blob, longestSide = 0): Observable<MediaAddress> {
    const known = this.shown.get(key)?.get(longestSide);
    if (known) {
      return of(known.address);
    }
    const contents = longestSide ? this.reduce(content, longestSide) : of(content);
    return contents.pipe(map((shown) => this.keep(key, longestSide, shown).address));
  }

  forget(key: string | Blob): void {
    this.shown.get(key)?.forEach(({ url }) => URL.revokeObjectURL(url));
    this.shown.delete(key);
  }

  /** What is on the screen stays there. */
  forgetAll(): void {
    this.shown.clear();
  }

  private keep(key: string | Blob, longestSide: number, content: Blob): ShownFile {
    const sizes = this.shown.get(key) ?? new Map<number, ShownFile>();
    this.shown.set(key, sizes);
    // Somebody else may have asked for the same meanwhile.
    let file = sizes.get(longestSide);
    if (!file) {
      const url = URL.createObjectURL(content);
      file = { url, address: this.sanitize(url) };
      sizes.set(longestSide, file);
    }
    return file;
  }

  /** A picture that can't be drawn is shown as it is. */
  private reduce(content: Blob, maxDim: number): Observable<Blob> {
    const change = { size: { maxDim, isOnlyReduced: true }, quality: QUALITY };
    return from(platform.pictures.redraw(content, change).catch(() => content));
  }
}
