/*
 * Packs the settings with lz-string and decides where that happens: short texts on the page, long
 * ones in a worker started at the first need. Until the worker has answered, the change counts as
 * unwritten, and closing the page writes it directly.
 */
import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import type { LoadingSettings } from './loading-settings';
import { LoadingSettingsStoreCommon } from './loading-settings-store.common';

/** How many characters are compressed at once: more of them would keep the page from answering. */
const LONGEST_TEXT = 50_000;

/** Keeps the loading settings compressed, since a browser gives little room. */
@Injectable({ providedIn: 'root' })
export class LoadingSettingsStore extends LoadingSettingsStoreCommon {
  private worker?: Worker;
  private hasWorker = typeof Worker !== 'undefined';
  private awaitedAnswers = 0;

  constructor() {
    super();
    // The worker starts later, if at all, so the field is read only on destruction.
    inject(DestroyRef).onDestroy(() => this.worker?.terminate());
    fromEvent(window, 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.hasUnwritten && this.writeNow());
  }

  protected override write(): void {
    const text = JSON.stringify(this.read());
    // A text of 50,000 characters is still packed here, one of 50,001 goes to the worker.
    if (text.length <= LONGEST_TEXT || !this.hasWorker) {
      this.writeNow();
    } else {
      this.worker ??= this.startWorker();
      this.worker.postMessage(text);
      this.awaitedAnswers++;
    }
  }

  protected override pack(settings: LoadingSettings): unknown {
    return NsDependencies.lzString.compress(JSON.stringify(settings));
  }

  protected override unpack(stored: unknown): LoadingSettings {
    return JSON.parse(NsDependencies.lzString.decompress(stored as string)) as LoadingSettings;
  }

  private startWorker(): Worker {
    const worker = new Worker(new URL('./compress.worker', import.meta.url), { type: 'module' });
    worker.onmessage = ({ data }: MessageEvent<string>) => {
      // Each posted text raised the count by one. With two under way, the first answer leaves 1
      // and is ignored, the second leaves 0 and is written, unless the page has written everything
      // itself by then.
      this.awaitedAnswers--;
      // Only the last answer holds all changes.
      if (this.awaitedAnswers === 0 && this.hasUnwritten) {
        this.writePacked(data);
      }
    };
    worker.onerror = () => {
      // Later writes stay on the page, whatever their length, and what the worker was to pack is
      // written at once.
      this.hasWorker = false;
      this.writeNow();
    };
    return worker;
  }
}
