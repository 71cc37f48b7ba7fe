import { inject, Injectable } from '@angular/core';
import type { Type } from '@angular/core';
import { Meta } from '@angular/platform-browser';
import type { SafeResourceUrl } from '@angular/platform-browser';
import { platform } from '#platform';
import { NsDependenciesCommon } from './ns-dependencies.common';

/** What the library asks of the phone. */
@Injectable({ providedIn: 'root' })
export class NsDependencies extends NsDependenciesCommon {
  static readonly toast = {
    show: ({ text, duration }: { text: string; duration: number }): void =>
      platform.device.showToast(text, duration),
  };

  static readonly imageSource = {
    /** Fails when there is no such picture. */
    async fromFile(name: string): Promise<Blob> {
      const picture = await platform.files.read(name);
      if (!picture) {
        throw new Error(`There is no picture ${name}`);
      }
      return picture;
    },
  };

  /** The media viewer, set by the module that brings it. */
  static showMediaModalComponent?: Type<unknown>;

  private readonly meta = inject(Meta);

  /** Only the system that runs the application has its member. */
  static get application(): { android?: object; ios?: object } {
    const { description } = platform.device;
    return description.os === 'Android' ? { android: description } : { ios: description };
  }

  static get platform(): typeof platform.device {
    return platform.device;
  }

  static get fileSystem(): typeof platform.files {
    return platform.files;
  }

  static exitApp(): void {
    platform.device.exit();
  }

  /** The phone's encrypted texts. */
  readonly secureStorage = {
    get: async (key: string): Promise<string | null> => platform.secureStore.get(key),
    getSync: (key: string): string | null => platform.secureStore.get(key),
    setSync: (key: string, text: string): void => platform.secureStore.set(key, text),
    removeSync: (key: string): void => platform.secureStore.remove(key),
    removeAllSync: (): void =>
      platform.secureStore.keys().forEach((key) => this.secureStorage.removeSync(key)),
  };

  override bypassSecurityTrustResourceUrl(_address: string): SafeResourceUrl {
    throw new Error('Should not be called on mobile');
  }

  /** A page can't lie under the status bar, so the bar takes the colour of the page. */
  setTransparentStatusBar(page: HTMLElement = document.body): void {
    this.meta.updateTag({ name: 'theme-color', content: getSeenColor(page) });
  }
}

/** The colour behind an element that may have none of its own. */
function getSeenColor(element: HTMLElement): string {
  const { backgroundColor } = getComputedStyle(element);
  const { parentElement } = element;
  const isTransparent = backgroundColor === 'rgba(0, 0, 0, 0)';
  return isTransparent && parentElement ? getSeenColor(parentElement) : backgroundColor;
}
