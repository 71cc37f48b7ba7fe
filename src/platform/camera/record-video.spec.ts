/*
 * Checks with a fake recorder that a recording without content is rejected instead of being handed
 * over as an empty file.
 */
import { recordVideo } from './record-video';

/** Whoever stops at once gets nothing, in some browsers. */
class HastyRecorder {
  static isTypeSupported = () => true;
  readonly mimeType = 'video/mp4';
  state = 'inactive';
  ondataavailable?: (event: { data: Blob }) => void;
  onstop?: () => void;

  start(): void {
    this.state = 'recording';
  }

  stop(): void {
    // The data comes before the stop event, as in a browser, but holds no bytes.
    this.ondataavailable?.({ data: new Blob() });
    this.onstop?.();
  }
}

it('hands over no empty video', async () => {
  vi.stubGlobal('MediaRecorder', HastyRecorder);
  const video = recordVideo({} as MediaStream).stop();
  await expect(video).rejects.toMatchObject({ name: 'DataError' });
  vi.unstubAllGlobals();
});
