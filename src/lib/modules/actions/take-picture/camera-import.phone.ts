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

  /** Answers the picture as a file with the time in its name. */
  async takePicture(): Promise<File> {
    console.log('hello from plugin !');
    this.logger.next('hello from plugin2 !');
    this.tellSteps('A', 7);
    try {
      this.tellSteps('B', 2);
      const { picture } = await firstValueFrom(openCamera({ use: 'picture' }));
      this.tellSteps('C', 8);
      return await toFile(picture as Picture, `NSIMG_${getStamp(new Date())}.jpg`);
    } catch (error) {
      this.logger.next(`ERROR2${String(error)}`);
      const isRefused = (error as Error).cause === 'camera_refused';
      throw isRefused ? new Error(REFUSED) : error;
    }
  }

  private tellSteps(phase: string, count: number): void {
    for (let step = 1; step <= count; step++) {
      this.logger.next(`${phase}${step}`);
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
