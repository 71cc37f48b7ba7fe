/*
 * Runs the action in the web build and follows one object URL from its creation, through the image
 * in the dialog, to its release. The file manager is replaced by a small table of files. Failures
 * must reach the run as errors and leave no dialog behind.
 */
import { Component, inject } from '@angular/core';
import { of } from 'rxjs';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { MEDIA_VIEWER } from '#variant/shared/dialogs/media-viewer/media-viewer';

@Component({ template: '<img alt="" [src]="data.media.thumb" />' })
class MediaDialogComponent {
  readonly data = inject<OverlayRef<{ media: { thumb: string } }>>(OverlayRef).data;
}

/**
 * The null entry is a file that is known by name but cannot be loaded.
 */
const kept: Record<string, object | null> = {
  'roof.png': { fileBlob: new Blob(['roof']) },
  'lost.png': null,
};

useModalDialogs();
useActions();
beforeEach(() => {
  MEDIA_VIEWER.type = MediaDialogComponent;
  StaticServiceAccessor.setService('fileManagerService', {
    loadFile: ({ fileName }: { fileName: string }) => of(kept[fileName]),
  });
  // A fixed address lets the tests recognise it in the image and again when it is released.
  URL.createObjectURL = vi.fn(() => 'blob:roof');
  URL.revokeObjectURL = vi.fn();
});

const show = (mediaData: unknown) =>
  execute('OpenModal', { type: 'showMedia', evalMedia: 'mediaData' }, { mediaData });

it('shows the picture rather than its thumbnail, and does not wait', () => {
  // The thumbnail cannot be loaded, so the run succeeds only if the picture is preferred.
  const thumb = { fileName: 'lost.png' };
  expect(show({ picture: { fileName: 'roof.png' }, thumb }).isFinished).toBe(true);
  const dialog = document.querySelector('dialog');
  expect(dialog?.querySelector('img')?.src).toBe('blob:roof');
  // The image needs its address for as long as the dialog is open, so the release must wait for
  // the close.
  expect(URL.revokeObjectURL).not.toHaveBeenCalled();
  dialog?.close();
  expect(URL.revokeObjectURL).toHaveBeenCalledWith('blob:roof');
});

it('shows a picture that was taken and not saved yet', () => {
  const picture = { type: 'picture', fileWeb: new Blob(['capture']) };
  expect(show({ object: 'InputMedia', picture }).isFinished).toBe(true);
  expect(URL.createObjectURL).toHaveBeenCalledWith(picture.fileWeb);
  document.querySelector('dialog')?.close();
});

// The first case fails once the file has loaded as null, the second before anything is loaded,
// since it has neither picture nor thumbnail.
it.each([{ thumb: { fileName: 'lost.png' } }, {}])('fails for %j', (mediaData) => {
  expect(show(mediaData).error).toBeInstanceOf(Error);
  expect(document.querySelector('dialog')).toBeNull();
});
