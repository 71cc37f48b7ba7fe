/*
 * Tests the media question inside an open form. Most tests open a form, send the event that a
 * finished capture would send, and then read the form value or the page. Config.IS_WEB decides
 * whether a capture carries blobs or file paths, so the same expectations hold for the browser and
 * the phone. Actions are recorded in a shared list, emptied before each test, and are not
 * executed.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import type { Action } from '#lib/config-forms/definitions/action';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';
import { Config } from '#lib/shared/config';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { InputMedia } from '#lib/storage/files/media-value';
import { useTestPlatform } from '../../../../platform/testing/test-platform';

const device = useTestPlatform();
useModalDialogs();
const page = useTestPage();

let runs: { actions: Action[]; context: Context }[];
beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  // Makes addresses readable and predictable: a file named a gets blob:a.
  URL.createObjectURL = vi.fn((content) => `blob:${(content as File).name}`);
  URL.revokeObjectURL = vi.fn();
  StaticServiceAccessor.setService('translateService', TestBed.inject(TranslateService));
  // The last test reads the message from here when the device has recorded no toast.
  document.body.insertAdjacentHTML('beforeend', '<div id="app-toast" hidden></div>');
  runs = [];
  // Keeps the actions from running, so a test can inspect their context and send the capture's
  // event itself.
  vi.spyOn(TestBed.inject(ActionService), 'executeActions').mockImplementation(
    (actions, context) => {
      runs.push({ actions, context: context as Context });
      return of({} as ActionsReport);
    },
  );
});

/**
 * The given values are spread last, so a test can override the defaults, such as multiple.
 */
const question = (values: object = {}) => ({
  class: 'MediaQuestion',
  object: { id: 'Q', key: 'photos', multiple: true, ...values },
});
/**
 * An entry that the form already held before any capture. It has no object key, which is how
 * nameOf tells it from a fresh capture.
 */
const stored = (fileName: string) => ({
  thumb: { type: 'thumb', fileName, origin: 'media' },
});

/** What a capture tells when it is done. */
function take(name: string, target: object = { questionKey: 'photos' }): void {
  // On a phone, a capture named a gives the paths MEDIA/a and MEDIA/a_thumb, the same ones that
  // keepFiles writes.
  const content = Config.IS_WEB
    ? { pictureBlob: new File([name], name), thumbBlob: new File([name], `${name}_thumb`) }
    : { picturePath: `MEDIA/${name}`, thumbPath: `MEDIA/${name}_thumb` };
  TestBed.inject(TransferService).sendDynamicEvent({
    type: 'PictureTaken',
    data: { ...content, ...target },
  });
}

const nameOf = (entry: InputMedia | ReturnType<typeof stored>) => {
  if (!('object' in entry)) {
    return entry.thumb.fileName;
  }
  const { fileWeb, fileMobile } = entry.picture ?? {};
  // A phone capture is named by its mobile file, and a browser capture by the File it holds.
  return fileMobile?.name ?? (fileWeb as File).name;
};
const names = (value: unknown) => (value as InputMedia[]).map(nameOf);
const press = (label: string, index = 0) => {
  page.check();
  // Throws while there is no such button yet, which lets vi.waitFor try again until the entry is
  // drawn.
  page.findAll(`[aria-label=${label}]`)[index].click();
};

/** The files that the captures of these tests would have. */
const keepFiles = async (...files: string[]) => {
  for (const name of files) {
    const path = Config.IS_WEB ? name : `MEDIA/${name}`;
    const content = new Blob([name]);
    await device.files.writeTemporary({ [path]: content, [`${path}_thumb`]: content });
  }
};

describe('a media question', () => {
  beforeEach(() => keepFiles('a', 'b'));

  // With multiple, a and b are added after roof; without it each capture replaces the list, so
  // only b is left. The capture for films has another key and must not show up in either case.
  it.each([
    { multiple: true, taken: ['roof', 'a', 'b'] },
    { multiple: false, taken: ['b'] },
  ])('holds $taken after two captures (multiple: $multiple)', ({ multiple, taken }) => {
    const form = openForm(page, [question({ multiple })], { photos: [stored('roof')] });
    take('a');
    take('other', { questionKey: 'films' });
    take('b');
    expect(names(form.value.photos)).toEqual(taken);
    expect(form.dirty).toBe(true);
  });

  it.each([null, ''])('counts %j as no pictures', (photos) => {
    const form = openForm(page, [question()], { photos });
    // Opening the form must not turn the empty value into a change; only the capture may do that.
    expect(form.dirty).toBe(false);
    take('a');
    expect(names(form.value.photos)).toEqual(['a']);
  });

  it('keeps what its expression makes of the pictures', () => {
    // The expression runs on the new list after each capture: [a] stays [a], then [a, b] is cut to
    // its last entry, [b].
    const form = openForm(page, [question({ valueChange: '__value__.slice(-1)' })]);
    take('a');
    take('b');
    expect(names(form.value.photos)).toEqual(['b']);
  });

  it('takes only what its own button has taken, when others have the same key', () => {
    const button = {
      class: 'Button',
      object: { id: 'B', actionList: { class: 'ActionList', object: { actions: [{ id: 'A' }] } } },
    };
    const form = openForm(page, [question({ button })]);
    page.find('#B').click();
    // The context of the recorded run carries the controlId that a capture has to send back to
    // reach this question.
    const { formFieldKeyToUpdate, controlId } = runs[0].context;
    expect(formFieldKeyToUpdate).toBe('photos');
    // The key fits but the controlId does not, so this capture must be left out.
    take('other', { questionKey: 'photos', controlId: 'another' });
    take('a', { questionKey: 'photos', controlId });
    expect(names(form.value.photos)).toEqual(['a']);
  });

  it('says which films are not here, and shows the others', async () => {
    const film = { video: 'https://server/film.mp4' };
    openForm(page, [question({ mediaType: 'video' })], { photos: [film] });
    take('a');
    await vi.waitFor(() => {
      page.check();
      // The list follows the form value: the film, which is only on a server, carries the note,
      // and the fresh capture does not.
      expect(page.findAll('li').map((entry) => !!entry.querySelector('small'))).toEqual([
        true,
        false,
      ]);
    });
  });

  it('removes a picture when the user is sure, and the file that nobody else holds', async () => {
    const form = openForm(page, [question()]);
    take('a');
    take('b');
    await vi.waitFor(() => press('media_remove', 1));
    // Index 1 is b. Cancelling must leave both entries, after which index 0 removes a.
    document.querySelector<HTMLElement>('dialog .confirm-cancel')?.click();
    expect(names(form.value.photos)).toEqual(['a', 'b']);
    press('media_remove');
    document.querySelector<HTMLElement>('dialog .confirm-yes')?.click();
    expect(names(form.value.photos)).toEqual(['b']);
    // Two captures with a thumbnail each make four files. Removing a leaves b and b_thumb, and the
    // wait allows for files that are deleted after the value has changed.
    await vi.waitFor(() => expect([...device.files.temporary]).toHaveLength(2));
  });

  it('runs its press actions with the entry', async () => {
    const tapAction = {
      class: 'PressAction',
      object: { id: 'P', type: 'action', actions: [{ id: 'L' }] },
    };
    const photos = [stored('roof'), stored('door')];
    openForm(page, [question({ tapAction })], { photos });
    await vi.waitFor(() => {
      page.check();
      page.findAll('img')[1].click();
    });
    expect(runs[0].actions).toMatchObject([{ id: 'L' }]);
    // The second image was clicked, so the actions must get the stored entry of door, not the
    // address drawn for it.
    expect(runs[0].context).toMatchObject({
      OriginElement: 'form-media',
      formFieldKeyToUse: 'photos',
      mediaData: stored('door'),
      formData: { inProgressFormValue: { photos } },
    });
  });

  it('leaves out captures that came back from a text without their files', async () => {
    const form = openForm(page, [question()]);
    take('a');
    // A File loses its content when turned into JSON, while a phone path survives as text.
    // Removing the file from the device therefore brings about the same loss for the path.
    const copy = JSON.parse(JSON.stringify(form.value.photos)) as unknown[];
    await device.files.remove('MEDIA/a');
    form.controls['photos'].setValue([...copy, stored('roof')]);
    page.check();
    expect(names(form.value.photos)).toEqual(['roof']);
    // A phone records the toast on the device, and a browser writes it into the page.
    const toast =
      device.device.toasts[0]?.text ?? document.querySelector('#app-toast')?.textContent;
    expect(toast).toBe('capture_lost');
  });
});
