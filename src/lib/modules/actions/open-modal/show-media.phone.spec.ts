/*
 * Runs the action with a media entry and checks what the viewer receives on a phone. The viewer
 * component and the file manager are replaced, so the text of the dialog shows the data passed to
 * it. One test covers files the manager knows, the other a capture that exists only in the
 * device's files.
 */
import { Component, inject } from '@angular/core';
import { of } from 'rxjs';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { MEDIA_VIEWER } from '#variant/shared/dialogs/media-viewer/media-viewer';
import { useTestPlatform } from '../../../../platform/testing/test-platform';

/**
 * Prints its data as text, which the tests can then compare.
 */
@Component({ template: '{{ data.type }} {{ data.mediaPath }}' })
class ViewerComponent {
  readonly data = inject<OverlayRef<{ mediaPath: string; type: string }>>(OverlayRef).data;
}

const device = useTestPlatform();
useModalDialogs();
useActions();
beforeEach(() => {
  MEDIA_VIEWER.type = ViewerComponent;
  StaticServiceAccessor.setService('fileManagerService', {
    getMediaPath: (file?: { fileName: string }) => of(file ? `MEDIA/${file.fileName}` : ''),
  });
});

// The picture wins over the thumbnail, which is used when there is no picture. An entry with
// neither still opens the viewer, with an empty path.
it.each([
  [
    { picture: { fileName: 'roof.png' }, thumb: { fileName: 'small.png' } },
    'picture MEDIA/roof.png',
  ],
  [{ thumb: { fileName: 'small.png' } }, 'picture MEDIA/small.png'],
  [{}, 'picture '],
])('shows %j on the whole screen', (mediaData, text) => {
  const values = { type: 'showMedia', evalMedia: 'mediaData' };
  expect(execute('OpenModal', values, { mediaData }).isFinished).toBe(true);
  const dialog = document.querySelector('dialog');
  expect(dialog?.className).toBe('everywhere');
  // Only the start is trimmed, because the text of the last case ends with a space.
  expect(dialog?.textContent.trimStart()).toBe(text);
  dialog?.close();
});

it('shows a picture that was taken and not saved yet', async () => {
  // The file must exist before the action asks for its address.
  await device.files.write('pictures/1.png', new Blob(['capture']));
  const fileMobile = { path: 'pictures/1.png', name: '1.png' };
  const mediaData = { object: 'InputMedia', picture: { type: 'picture', fileMobile } };
  execute('OpenModal', { type: 'showMedia', evalMedia: 'mediaData' }, { mediaData });
  // The address of a capture comes from a promise, so the dialog is not there when `execute`
  // returns.
  const dialog = await vi.waitUntil(() => document.querySelector('dialog'));
  expect(dialog.textContent).toContain(await device.files.url('pictures/1.png'));
  dialog.close();
});
