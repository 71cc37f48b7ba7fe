/*
 * Takes a picture on a phone, has it marked if asked, writes it with its thumbnail, and then
 * announces it as a PictureTaken event. A request fixes its folder and size before the camera
 * opens and carries them through the editor to the write. The debug package goes through
 * CameraImport instead of the plain camera, and its steps are copied to the log.
 */
import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { concatMap, defer, map, tap } from 'rxjs';
import type { MonoTypeOperatorFunction, Observable } from 'rxjs';
import { getCaptureTarget } from '#lib/actions/capture/capture-target';
import { holdScreen } from '#lib/actions/capture/hold-screen';
import { openCamera } from '#lib/actions/capture/open-camera';
import { tellNotKept } from '#lib/actions/capture/tell-not-kept';
import { editPhoto } from '#lib/actions/photo-editor/edit-photo';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { Context, PictureData } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { getMediaFolder } from '#lib/storage/files/media-folder';
import { getPictureFiles, writePicture } from '#lib/storage/files/write-picture';
import type { Picture } from '#platform';
import { LogWriter } from '#variant/shared/log/log-writer';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { CameraImport } from './camera-import.phone';

/**
 * Adds the service to the typed names, so that getService('takePictureService') in the action
 * knows its type.
 */
declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    takePictureService: TakePictureService;
  }
}

/** What a request asks for, whatever others ask meanwhile. */
interface PictureRequest {
  folder: string;
  maxDimension: number;
}

/** Takes pictures with the camera, and tells the media questions of each. */
@Injectable({ providedIn: 'root' })
export class TakePictureService {
  /** Of the last request that named one. */
  pictureMaxDimension = 1200;

  private readonly transferService = inject(TransferService);
  private readonly translateService = inject(TranslateService);
  /**
   * Decided once, when the service is created; a later change of the loading mode has no effect on
   * it.
   */
  private readonly isDebugPackage =
    inject(ConfigLocalStorageService).getLoadingCodeMode() === 'webLoadingDebug';

  constructor() {
    if (this.isDebugPackage) {
      // The logger is a plain Subject that replays nothing, so the subscription has to exist
      // before the first picture. takeUntilDestroyed without an argument needs an injection
      // context, which the constructor gives.
      CameraImport.camera.logger.pipe(takeUntilDestroyed()).subscribe((step) => {
        console.log('message send from plugin:', step);
        LogWriter.writeLog('Info', `message send from plugin:${step}`);
      });
    }
  }

  /** Emits the picture's data when it is kept and announced, then ends. */
  takePicture(
    folder: string,
    drawing: boolean,
    pictureMaxDimension: number,
    context: Context,
  ): Observable<PictureData> {
    // Zero and NaN fall back to the last size: after a request with 800, one with 0 also uses 800.
    this.pictureMaxDimension = pictureMaxDimension || this.pictureMaxDimension;
    const request = { folder, maxDimension: this.pictureMaxDimension };
    // The first logFailure hears of a camera that fails, the inner one of a picture that could not
    // be saved.
    return this.openCamera().pipe(
      logFailure(),
      concatMap((picture) =>
        drawing
          ? this.drawingPicture(picture, context, request)
          : this.savePicture(picture, context, request).pipe(logFailure()),
      ),
    );
  }

  /**
   * Without a request, the default is worked out at the call, before the editor opens, and so
   * stays the same while the user draws.
   */
  drawingPicture(
    image: Picture,
    context: Context,
    request = this.latestRequest,
  ): Observable<PictureData> {
    return editPhoto(image).pipe(concatMap((edited) => this.savePicture(edited, context, request)));
  }

  savePicture(
    image: Picture,
    context: Context,
    { folder, maxDimension }: PictureRequest = this.latestRequest,
  ): Observable<PictureData> {
    const log = (text: string) => LogWriter.writeLog('Info', text);
    // Nothing is written until someone subscribes, and an exception in here becomes an error of
    // the observable.
    return defer(async () => {
      // Read before the write is awaited, so that the target is the one that the context gave at
      // the start.
      const target = getCaptureTarget(context);
      const files = getPictureFiles(`${folder}/${FileManagerService.getMediaFromDeviceTmpName()}`);
      log('savePicture - start');
      log(`savePicture - before saving picture - path: ${files.picturePath}`);
      log(`savePicture - before saving thumb - path: ${files.thumbPath}`);
      log('before resize');
      await writePicture(image, files, maxDimension);
      log('after resize');
      return { ...files, ...target };
    }).pipe(
      tellNotKept(this.translateService),
      holdScreen(),
      tap((data) => {
        // Comes after the awaited write, so the files exist by the time a question hears of them.
        this.transferService.sendDynamicEvent({ type: 'PictureTaken', data });
        log('savePicture - end');
      }),
    );
  }

  private openCamera(): Observable<Picture> {
    // takePicture starts at once when called; defer holds it back until the subscription, as the
    // action's own defer does.
    return this.isDebugPackage
      ? defer(() => CameraImport.camera.takePicture())
      : openCamera({ use: 'picture' }).pipe(map(({ picture }) => picture as Picture));
  }

  private get latestRequest(): PictureRequest {
    return { folder: getMediaFolder(), maxDimension: this.pictureMaxDimension };
  }
}

function logFailure<Value>(): MonoTypeOperatorFunction<Value> {
  // tap lets the error pass on, so whoever subscribed still receives it.
  return tap({
    error: (error: Partial<Error>) =>
      console.error('Error during taking photo', error.message, error),
  });
}
