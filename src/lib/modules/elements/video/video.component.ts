import {
  ChangeDetectionStrategy,
  Component,
  ErrorHandler,
  SecurityContext,
  ViewChild,
  inject,
} from '@angular/core';
import type { ElementRef, OnChanges } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { Subscription, catchError, filter, of, switchMap, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { ButtonComponent } from '#lib/elements/button/button.component';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { getStoredName } from '#lib/storage/files/media-value';
import type { NamedFile } from '#lib/storage/files/media-value';
import { findVideo } from '#variant/elements/video/find-video';
import type { VideoDefinition } from './video.definition';

/** Plays a video, wherever the configuration says it is. */
@Component({
  selector: 'app-video-cmp',
  imports: [ButtonComponent],
  templateUrl: './video.component.html',
  styleUrl: './video.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class VideoComponent extends BlockAbstract<VideoDefinition> implements OnChanges {
  protected readonly translator = inject(TextTranslatorService);
  @ViewChild('player', { static: true }) private readonly player!: ElementRef<HTMLVideoElement>;
  private readonly evalService = inject(EvalService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly sanitizer = inject(DomSanitizer);
  private source = Subscription.EMPTY;
  /** The address made for the content that is shown. */
  private contentUrl = '';
  private shownValue: unknown = null;

  ngOnChanges(): void {
    this.update();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.source.unsubscribe();
    this.show(null);
  }

  /** A video that is shown already goes on playing. */
  override update(): void {
    this.source.unsubscribe();
    this.source = this.getBasePath()
      .pipe(
        filter((value) => !this.isShown(value)),
        tap((value) => (this.shownValue = value)),
        switchMap((value) => this.findSource(value)),
      )
      .subscribe({
        next: (source) => this.show(source ?? null),
        error: (error: unknown) => {
          this.show(null);
          this.errorHandler.handleError(error);
        },
      });
  }

  getBasePath(): Observable<unknown> {
    const { evalPath, path } = this.elementDefinition;
    const { pageData } = this;
    // The text of a failed expression would pass for an address.
    return evalPath ? (this.evalService.evaluate(evalPath, { pageData }) ?? of(null)) : of(path);
  }

  /** Such a name stands for an asset that the project has yet to choose. */
  isAssetPath(value: unknown): boolean {
    return typeof value === 'string' && value.startsWith('_') && value.endsWith('_');
  }

  private isShown(value: unknown): boolean {
    const isSame = getName(value) === getName(this.shownValue);
    return isSame && this.player.nativeElement.hasAttribute('src');
  }

  private findSource(value: unknown): Observable<Blob | string | null | undefined> {
    if (!value || this.isAssetPath(value)) {
      return of(null);
    }
    if (typeof value === 'string') {
      return of(value);
    }
    return findVideo(value as NamedFile, this.injector).pipe(
      // The expression may give another one later.
      catchError((error: unknown) => {
        this.errorHandler.handleError(error);
        return of(null);
      }),
    );
  }

  /** Writes the address itself, and leaves a video alone that is playing already. */
  private show(source: Blob | string | null): void {
    const player = this.player.nativeElement;
    URL.revokeObjectURL(this.contentUrl);
    this.contentUrl = source instanceof Blob ? URL.createObjectURL(source) : '';
    const address =
      this.contentUrl || this.sanitizer.sanitize(SecurityContext.URL, source as string | null);
    if (!address) {
      player.removeAttribute('src');
      player.load();
    } else if (player.getAttribute('src') !== address) {
      player.src = address;
    }
  }
}

/** Each reading of a document makes new records of the same file. */
function getName(value: unknown): unknown {
  return value && typeof value === 'object' ? getStoredName(value) : value;
}
