import { Directive, ErrorHandler, NgZone, SecurityContext, ViewChild, inject } from '@angular/core';
import type { ElementRef, OnChanges } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { EMPTY, Observable, Subscription, catchError, map, of, switchMap } from 'rxjs';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { findFirstPicture } from '#lib/storage/files/media-value';
import type { LocalFile, MediaAddress, MediaValue } from '#lib/storage/files/media-value';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import type { PictureDefinition } from './picture.definition';

/** How style sheets call the ways to fit a picture into its box. */
export const OBJECT_FITS: Partial<Record<string, string>> = {
  none: 'none',
  fill: 'fill',
  aspectFit: 'contain',
  aspectFill: 'cover',
};

/** Shows a picture, wherever the configuration says it is. */
@Directive()
export abstract class PictureCommonComponent
  extends BlockAbstract<PictureDefinition>
  implements OnChanges
{
  /** Stands for every picture in a template of the designer. */
  readonly defaultPicture = 'assets/images/image_placeholder.jpg';

  /** Emits the address of the picture, and each new one after that. */
  displayedPath: Observable<MediaAddress> = EMPTY;

  @ViewChild('image', { static: true }) protected readonly image!: ElementRef<HTMLImageElement>;
  private readonly fileManagerService = inject(FileManagerService);
  private readonly evalService = inject(EvalService);
  private readonly errorHandler = inject(ErrorHandler);
  private readonly sanitizer = inject(DomSanitizer);
  private readonly zone = inject(NgZone);
  private display = Subscription.EMPTY;

  ngOnChanges(): void {
    this.show('');
    this.update();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.display.unsubscribe();
    this.show('');
  }

  override update(): void {
    this.updateImage();
  }

  /** The picture of before stays until the new one is found, so that the page does not jump. */
  updateImage(): void {
    this.display.unsubscribe();
    this.displayedPath = this.getDisplayPath();
    this.display = this.displayedPath.subscribe({
      next: (address) => this.show(address),
      error: (error: unknown) => {
        this.show('');
        this.errorHandler.handleError(error);
      },
    });
  }

  getDisplayPath(): Observable<MediaAddress> {
    if (this.configTemplate) {
      return of(this.defaultPicture);
    }
    const { type, asset, path } = this.elementDefinition;
    switch (type) {
      case 'asset':
        return asset ? this.find((files) => files.getAssetPath(asset)) : of('');
      case 'evalAsset':
        return this.getEvalAssetPath();
      case 'evalPath':
        return this.getEvalPath();
      case 'path':
        return of(path ?? '');
      default:
        throw new Error("Picture type should be 'asset', 'evalPath', 'path' or 'evalAsset'");
    }
  }

  getEvalAssetPath(): Observable<MediaAddress> {
    return this.evaluate<string>(this.elementDefinition.evalAsset).pipe(
      switchMap((name) => this.find((files) => files.getAssetPathFromConfigName(name))),
    );
  }

  getEvalPath(): Observable<MediaAddress> {
    return this.evaluate<LocalFile | MediaValue | null>(this.elementDefinition.evalPath).pipe(
      map((value) => (Array.isArray(value) ? findFirstPicture(value) : value)),
      switchMap((file) => this.find((files) => files.getMediaPath(file))),
    );
  }

  /** Writes the address itself, since nobody checks the page when a file is found. */
  private show(address: MediaAddress): void {
    const source = this.sanitizer.sanitize(SecurityContext.URL, address);
    const image = this.image.nativeElement;
    image.removeAttribute('aria-busy');
    if (source) {
      image.src = source;
    } else {
      image.removeAttribute('src');
    }
  }

  private evaluate<Value>(expression: string | null): Observable<Value> {
    return this.evalService.getValue<Value>(expression ?? '', { pageData: this.pageData });
  }

  /** A page may hold hundreds of pictures, and must not be checked whole for each file that is found. */
  private find(
    getPath: (files: FileManagerService) => Observable<MediaAddress>,
  ): Observable<MediaAddress> {
    return new Observable<MediaAddress>((subscriber) => {
      // Holds its place in the page.
      this.image.nativeElement.setAttribute('aria-busy', 'true');
      return this.zone.runOutsideAngular(() =>
        awaitAnswer(getPath(this.fileManagerService)).subscribe(subscriber),
      );
    }).pipe(
      // The expression may give another one later.
      catchError((error: unknown) => {
        this.errorHandler.handleError(error);
        return of('');
      }),
    );
  }
}
