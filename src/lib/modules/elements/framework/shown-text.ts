import { defaultIfEmpty } from 'rxjs';
import type { Observable, Subscription } from 'rxjs';
import type { TextTranslatorService } from './text-translator.service';

/** The latest value of a stream as a translated text. A page has many, and asks for each at every check. */
export class ShownText {
  private value: unknown;
  private translation = '';
  private translatedVersion?: number;
  private subscription?: Subscription;

  constructor(private readonly translator: TextTranslatorService) {}

  get text(): string {
    if (this.translatedVersion !== this.translator.version) {
      this.translatedVersion = this.translator.version;
      this.translation = this.translator.translate(this.value);
    }
    return this.translation;
  }

  /** Drops the stream of before. Its text stays until the new one gives a value, or ends without any. */
  follow(values: Observable<unknown>): void {
    this.stop();
    this.subscription = values
      .pipe(defaultIfEmpty(undefined))
      .subscribe((value) => this.setValue(value));
  }

  show(value: unknown): void {
    this.stop();
    this.setValue(value);
  }

  stop(): void {
    this.subscription?.unsubscribe();
  }

  private setValue(value: unknown): void {
    this.value = value;
    this.translatedVersion = undefined;
  }
}
