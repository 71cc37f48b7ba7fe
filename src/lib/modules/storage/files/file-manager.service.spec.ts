/*
 * Asks for a hundred names in a tight loop and expects all of them to differ, even when the clock
 * stands still.
 */
import { FileManagerService } from '#variant/storage/files/file-manager.service';

describe('FileManagerService', () => {
  it('never gives the same name twice, however fast it is asked', () => {
    const names = Array.from({ length: 50 }, () => [
      FileManagerService.getMediaFileNameFromField('photo', 'visit', 'code', 'png'),
      FileManagerService.getMediaFromDeviceTmpName(),
    ]).flat();
    expect(new Set(names).size).toBe(100);
  });
});
