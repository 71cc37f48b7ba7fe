import { Subject, firstValueFrom } from 'rxjs';
import { openCamera } from '#lib/actions/capture/open-camera';
import { platform } from '#platform';
import type { Picture } from '#platform';

const REFUSED = 'Application does not have permissions to use Camera';

/** The camera as the debug package sees it: it tells of each step. */
class CameraModule {
  readonly logger = new Subject<string>();

  isAvailable(): boolean {
    return 'mediaDevices' in navigator;
  }

  requestPermissions(): Promise<void> {
    return this.requestCameraPermissions();
  }

  /** The files of the application need none. */
  async requestPhotosPermissions(): Promise<void> {}

  async requestCameraPermissions(): Promise<void> {
    (await platform.camera.open('picture')).close();
  }

  /** Answers the picture as a file with the time in its name. The log hears of the steps that there are. */
  async takePicture(): Promise<File> {
    console.log('hello from plugin !');
    this.logger.next('hello from plugin2 !');
    const name = `NSIMG_${getStamp(new Date())}.jpg`;
    this.logger.next('A1');
    try {
      this.logger.next('B1');
      const capture = firstValueFrom(openCamera({ use: 'picture' }));
      this.logger.next('B2');
      const { picture } = await capture;
      this.logger.next('C1');
      const file = await toFile(picture as Picture, name);
      this.logger.next('C8');
      return file;
    } catch (error) {
      const { cause, message } = error as Error;
      const failure = cause === 'camera_refused' ? new Error(REFUSED) : error;
      if (message !== 'cancelled') {
        this.logger.next(`ERROR2${String(failure)}`);
      }
      throw failure;
    }
  }
}

export class CameraImport {
  static readonly camera = new CameraModule();
}

async function toFile(picture: Picture, name: string): Promise<File> {
  const content = picture instanceof Blob ? picture : await platform.pictures.redraw(picture, {});
  return new File([content], name, { type: content.type });
}

/** Only the date has leading zeros. */
function getStamp(time: Date): string {
  const date = [time.getFullYear(), time.getMonth() + 1, time.getDate()];
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()];
  return `${date.map((part) => String(part).padStart(2, '0')).join('')}_${clock.join('')}`;
}
