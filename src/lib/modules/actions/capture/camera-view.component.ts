/*
 * Opens a camera of the platform, shows its view in the page and emits the picture, video or code
 * that comes from it. `ngOnInit` starts with the back camera, and the later steps work on the one
 * held in `camera`. `handOver` waits for a picture or video and emits it; when opening, taking or
 * looking for a code fails, `fail` closes the camera and emits a translation key. Opening takes
 * time, so a camera may arrive after the component is gone, which `isGone` tells.
 */
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  NgZone,
  Output,
  ViewChild,
  inject,
} from '@angular/core';
import type { OnDestroy, OnInit } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import type {
  CameraSide,
  CameraUse,
  OpenCamera,
  Picture,
  ScannedCode,
  VideoRecording,
} from '#platform';

/** What to tell about a camera that does not open, by the name of the browser's error. */
const PROBLEMS: Partial<Record<string, string>> = {
  NotAllowedError: 'camera_refused',
  NotFoundError: 'camera_missing',
  NetworkError: 'camera_not_loaded',
  DataError: 'camera_empty',
};
/**
 * Covers errors that the table doesn't name: a `NotReadableError`, for example, becomes
 * `camera_failed`.
 */
const OTHER_PROBLEM = 'camera_failed';

/** Shows what the camera sees, with the buttons to use it. */
@Component({
  selector: 'app-camera-view',
  imports: [TranslatePipe],
  templateUrl: './camera-view.component.html',
  styleUrl: './camera-view.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CameraViewComponent implements OnInit, OnDestroy {
  @Input({ required: true }) use!: CameraUse;
  /**
   * `switchLight` changes it too, and `open` reads it, so the light comes back on after turning to
   * a camera that has a torch.
   */
  @Input() isLit = false;
  @Output() readonly pictureTaken = new EventEmitter<Picture>();
  @Output() readonly videoTaken = new EventEmitter<Blob>();
  @Output() readonly codeFound = new EventEmitter<ScannedCode>();
  /** The camera can't be used: a translation key that says why. */
  @Output() readonly failed = new EventEmitter<string>();

  /**
   * Static, so that the element is there in `ngOnInit`, before the first check of the view; `open`
   * puts the camera's view into it.
   */
  @ViewChild('frame', { static: true }) private readonly frame!: ElementRef<HTMLElement>;
  private readonly zone = inject(NgZone);
  private readonly changeDetector = inject(ChangeDetectorRef);

  protected camera?: OpenCamera;
  protected problem = '';
  /** Whether a picture is being taken, or a video is being finished. */
  protected isBusy = false;
  protected recording?: VideoRecording;
  protected seconds = 0;
  private clock?: ReturnType<typeof setInterval>;
  private isGone = false;

  ngOnInit(): void {
    void this.open('back');
  }

  ngOnDestroy(): void {
    // An `open` that is still waiting has not set `camera` yet, so the line below can't close that
    // one. The flag makes `open` do it.
    this.isGone = true;
    clearInterval(this.clock);
    this.camera?.close();
  }

  protected async turnAround(): Promise<void> {
    // Read before `close`, which clears `camera`. Without a camera the answer is the back one.
    const side = this.camera?.side === 'back' ? 'front' : 'back';
    this.close();
    await this.open(side);
  }

  protected async switchLight(): Promise<void> {
    this.isLit = !this.isLit;
    await this.camera?.light(this.isLit);
  }

  protected async takePicture(): Promise<void> {
    if (this.camera && !this.isBusy) {
      this.isBusy = true;
      await this.handOver(this.camera.takePicture(), this.pictureTaken);
    }
  }

  /** Begins or ends the video. */
  protected film(): void {
    if (this.recording) {
      void this.finishVideo(this.recording);
    } else if (this.camera && !this.isBusy) {
      this.recording = this.camera.record();
      this.seconds = 0;
      this.clock = setInterval(() => this.count(), 1000);
    }
  }

  protected get time(): string {
    return `0:${String(this.seconds).padStart(2, '0')}`;
  }

  private count(): void {
    this.seconds++;
    // The limit is in milliseconds: one of 30000 would be reached at the count of 30. As
    // `recording` is still set then, `film` ends the video instead of beginning one.
    if (this.seconds * 1000 >= TIMERS.longestVideo) {
      this.film();
    }
  }

  private async finishVideo(recording: VideoRecording): Promise<void> {
    clearInterval(this.clock);
    // Cleared before the wait, so that a second press can't stop the same recording again;
    // `isBusy` then keeps a new one from beginning until this video is handed over.
    this.recording = undefined;
    this.isBusy = true;
    await this.handOver(recording.stop(), this.videoTaken);
  }

  private async handOver<Content>(
    content: Promise<Content>,
    receiver: EventEmitter<Content>,
  ): Promise<void> {
    try {
      receiver.emit(await content);
    } catch (error) {
      this.fail(error);
    }
    // Reached after a failure as well, or the buttons would stay blocked.
    this.isBusy = false;
  }

  private async open(side: CameraSide): Promise<void> {
    try {
      const camera = await platform.camera.open(this.use, side);
      if (this.isGone) {
        camera.close();
        return;
      }
      this.camera = camera;
      this.frame.nativeElement.prepend(camera.view);
      if (this.isLit && camera.hasTorch) {
        await camera.light(true);
      }
      // Not awaited, since the search lasts until a code is found or it fails, and the view has to
      // be refreshed before that.
      if (this.use === 'code') {
        this.lookForCode(camera);
      }
    } catch (error) {
      this.fail(error);
    }
    // The fields changed after a wait and not in an event of the template, so the view is marked
    // by hand.
    this.changeDetector.markForCheck();
  }

  /**
   * Clearing the field makes a second call harmless, as when `fail` follows a `turnAround` that
   * has already closed the camera.
   */
  private close(): void {
    this.camera?.view.remove();
    this.camera?.close();
    this.camera = undefined;
  }

  /** Looks many times a second, which is no reason to check the page. */
  private lookForCode(camera: OpenCamera): void {
    this.zone.runOutsideAngular(() => {
      // The result goes back into the zone, so that the listeners of the outputs run with change
      // detection. A search that ends without a code emits nothing.
      camera.findCode().then(
        (code) => this.zone.run(() => code && this.codeFound.emit(code)),
        (error: unknown) => this.zone.run(() => this.fail(error)),
      );
    });
  }

  private fail(error: unknown): void {
    console.warn('The camera cannot be used', error);
    this.close();
    this.problem = PROBLEMS[(error as Error).name] ?? OTHER_PROBLEM;
    this.failed.emit(this.problem);
  }
}
