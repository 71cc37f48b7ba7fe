/*
 * Tests the phone's image picker against a simulated device, whose gallery answers as told and
 * whose files can be listed. One test follows a chosen picture into its files and the context, the
 * other an empty choice.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import type { Context } from '#lib/config-forms/definitions/context';
import { ImagePickerService } from './image-picker.service.phone';

const phone = useTestPlatform();
const pick = (context: Context) =>
  firstValueFrom(TestBed.inject(ImagePickerService).imagePicker('single', context));

it('keeps two copies of the chosen picture', async () => {
  // The gallery gives two files although one was asked for. Only the first is kept, so the list
  // below holds one base name.
  phone.gallery.choose.mockResolvedValueOnce([new File(['picture'], 'a.jpg'), new File([], 'b')]);
  const context: Context = {};
  const picture = await pick(context);
  expect(context.pictureData).toBe(picture);
  // The temporary name ends in changing digits, so the base is read from the result and the other
  // paths are compared with it.
  const name = picture.picturePath?.replace('.png', '') ?? '';
  expect(name).toMatch(/^app\/pictures\/TMP_FROM_DEVICE_\d+$/);
  expect(picture).toMatchObject({ padPath: `${name}_pad.png`, thumbPath: `${name}_thumb.png` });
  expect(picture.pictureOrientation).toBe(1);
  expect(phone.files.names().sort()).toEqual([`${name}.png`, `${name}_pad.png`]);
});

it('fails when the user chooses none', async () => {
  await expect(pick({})).rejects.toThrow('No picture was chosen');
  expect(phone.files.names()).toEqual([]);
});
