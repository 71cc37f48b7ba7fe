import type { Camera, OpenCamera, ScannedCode } from '../platform';

/** A camera that sees what a test shows it. */
export class TestCamera implements Camera {
  /** The name of the error with which it fails to open, such as "NotAllowedError". */
  problem = '';
  picture = new Blob(['picture'], { type: 'image/jpeg' });
  video = new Blob(['video'], { type: 'video/mp4' });
  isOpen = false;
  private showCode: (code: ScannedCode | null) => void = () => {};

  async prepare(): Promise<void> {}

  async open(): Promise<OpenCamera> {
    if (this.problem) {
      throw Object.assign(new Error(this.problem), { name: this.problem });
    }
    this.isOpen = true;
    return {
      view: document.createElement('video'),
      side: 'back',
      hasOtherSide: false,
      hasTorch: false,
      light: async () => {},
      takePicture: async () => this.picture,
      record: () => ({ stop: async () => this.video }),
      findCode: () => new Promise((resolve) => (this.showCode = resolve)),
      close: () => {
        this.isOpen = false;
        this.showCode(null);
      },
    };
  }

  async readCode(picture: Blob): Promise<ScannedCode | null> {
    const text = await picture.text();
    return text ? { text, format: 'QR_CODE' } : null;
  }

  /** Holds a code in front of it. */
  see(text: string, format: ScannedCode['format'] = 'QR_CODE'): void {
    this.showCode({ text, format });
  }
}
