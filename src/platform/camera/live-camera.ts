/*
 * Opens a camera stream and wraps it with a video element that shows it. Pictures, recordings and
 * code searches all draw on that one stream, so closing the camera ends them together. The caller
 * owns the opened camera and has to close it, since its tracks run until they are stopped.
 */
import type {
  CameraSide,
  CameraUse,
  OpenCamera,
  Picture,
  ScannedCode,
  VideoRecording,
} from '../platform';
import { beep } from './beep';
import { readCode } from './barcode-reader';
import { recordVideo } from './record-video';

/** A stream is small unless it is asked for more. */
const SIZES: Record<CameraUse, { width: number; height: number }> = {
  picture: { width: 4096, height: 3072 },
  video: { width: 1280, height: 720 },
  code: { width: 1920, height: 1080 },
};
const PAUSE_BETWEEN_LOOKS_MILLISECONDS = 60;

interface StillCamera {
  getPhotoCapabilities(): Promise<{ imageWidth?: { max: number }; imageHeight?: { max: number } }>;
  takePhoto(settings: { imageWidth: number; imageHeight: number }): Promise<Blob>;
}

/**
 * Not every browser has this class, hence the typeof check before its use.
 */
declare const ImageCapture: { new (track: MediaStreamTrack): StillCamera } | undefined;

export async function openCamera(use: CameraUse, side: CameraSide): Promise<OpenCamera> {
  const stream = await openStream(use, side);
  try {
    // Asked after the stream is open, because browsers may hold back the full list of cameras
    // until the user has given permission.
    const devices = await navigator.mediaDevices.enumerateDevices();
    const camera = new LiveCamera(stream, side, devices);
    await camera.view.play();
    return camera;
  } catch (error) {
    // Nobody else holds the stream yet, so without this the camera would stay on after a failed
    // start.
    stream.getTracks().forEach((track) => track.stop());
    throw error;
  }
}

async function openStream(use: CameraUse, side: CameraSide): Promise<MediaStream> {
  const { width, height } = SIZES[use];
  // Ideal values are wishes: a camera that can't meet them gives its nearest size or side instead
  // of failing.
  const video = {
    width: { ideal: width },
    height: { ideal: height },
    facingMode: { ideal: side === 'back' ? 'environment' : 'user' },
  };
  try {
    return await navigator.mediaDevices.getUserMedia({ video, audio: use === 'video' });
  } catch (error) {
    // A device without a microphone still films, but silently. If it is the camera that is
    // missing, the second attempt fails as well and that error reaches the caller.
    const lacksMicrophone = use === 'video' && (error as Error).name === 'NotFoundError';
    if (!lacksMicrophone) {
      throw error;
    }
    return navigator.mediaDevices.getUserMedia({ video });
  }
}

/** A camera, seen through the browser. */
class LiveCamera implements OpenCamera {
  readonly view = document.createElement('video');
  readonly hasOtherSide: boolean;
  readonly hasTorch: boolean;

  private readonly track: MediaStreamTrack;
  private isClosed = false;

  constructor(
    private readonly stream: MediaStream,
    readonly side: CameraSide,
    devices: MediaDeviceInfo[],
  ) {
    [this.track] = stream.getVideoTracks();
    this.hasOtherSide = devices.filter(({ kind }) => kind === 'videoinput').length > 1;
    // Only some browsers tell what a camera can do.
    const abilities = this.track.getCapabilities?.() as { torch?: boolean } | undefined;
    this.hasTorch = !!abilities?.torch;
    // Muted, the view doesn't play the user's own sound back and may start by itself. Playing
    // inline keeps phones from switching to full screen.
    this.view.muted = true;
    this.view.playsInline = true;
    this.view.srcObject = stream;
  }

  async light(isOn: boolean): Promise<void> {
    await this.track.applyConstraints({ advanced: [{ torch: isOn } as MediaTrackConstraintSet] });
  }

  async takePicture(): Promise<Picture> {
    // The user sees at once what was taken.
    this.view.pause();
    // Without a larger still, the frame at which the view was paused becomes the picture.
    return (await this.takeStill()) ?? createImageBitmap(this.view);
  }

  record(): VideoRecording {
    return recordVideo(this.stream);
  }

  async findCode(): Promise<ScannedCode | null> {
    while (!this.isClosed) {
      const code = await readCode(await createImageBitmap(this.view));
      // The camera may have been closed while the picture was being read; then there is no beep
      // and the loop ends with null.
      if (code && !this.isClosed) {
        beep();
        return code;
      }
      await new Promise((resolve) => setTimeout(resolve, PAUSE_BETWEEN_LOOKS_MILLISECONDS));
    }
    return null;
  }

  close(): void {
    this.isClosed = true;
    this.stream.getTracks().forEach((track) => track.stop());
    this.view.srcObject = null;
  }

  /** A still of its own, where the camera gives a larger one than the stream has. */
  private async takeStill(): Promise<Blob | null> {
    if (typeof ImageCapture === 'undefined') {
      return null;
    }
    try {
      const camera = new ImageCapture(this.track);
      const { imageWidth, imageHeight } = await camera.getPhotoCapabilities();
      const { videoWidth, videoHeight } = this.view;
      // Compares pixel counts: 4032 by 3024 is about 12.2 million against 2.1 million for a stream
      // of 1920 by 1080, so a still is taken. Unknown sizes count as not larger.
      const isLarger =
        imageWidth && imageHeight && imageWidth.max * imageHeight.max > videoWidth * videoHeight;
      return isLarger
        ? await camera.takePhoto({ imageWidth: imageWidth.max, imageHeight: imageHeight.max })
        : null;
    } catch (error) {
      console.warn('The camera gives no still, so a frame takes its place', error);
      return null;
    }
  }
}
