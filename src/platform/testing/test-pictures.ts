import type { Picture, PictureChange, Pictures } from '../platform';

/** Answers files that tell what was asked of them, since the test browser can't draw. */
export class TestPictures implements Pictures {
  prepare(): void {}

  async redraw(
    _picture: Picture,
    { type = 'image/jpeg', ...change }: PictureChange,
  ): Promise<Blob> {
    return new Blob([JSON.stringify(change)], { type });
  }
}
