/*
 * Opens the media dialog through the overlay service and checks which address it picks from those
 * given, then that its button closes it. Each row holds the addresses and the tag with the source
 * that the page must show.
 */
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { provideTranslateService } from '@ngx-translate/core';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { DialogShowMediaComponent } from './dialog-show-media.component';

useModalDialogs();
beforeEach(() => TestBed.configureTestingModule({ providers: [provideTranslateService()] }));

const thumb = 'blob:thumb';
const video = 'blob:video';

// A picture wins if it starts with blob: or has no http in it. Otherwise the thumb comes first,
// then the video, and a server picture is the last resort.
it.each([
  [{ picture: 'data:roof', thumb, video }, 'IMG data:roof'],
  [{ picture: 'blob:http://here/1', thumb, video }, 'IMG blob:http://here/1'],
  [{ picture: 'https://server/1', thumb, video }, 'IMG blob:thumb'],
  [{ picture: 'https://server/1' }, 'IMG https://server/1'],
  [{ video }, 'VIDEO blob:video'],
  [{}, 'media_absent'],
])('of %j shows "%s" until it is closed', (addresses, shown) => {
  const sanitizer = TestBed.inject(DomSanitizer);
  // Wraps each address as the sanitizer's URL value, which the component's sanitize call turns
  // back into the same text.
  const media = Object.fromEntries(
    Object.entries(addresses).map(([part, address]) => [
      part,
      sanitizer.bypassSecurityTrustUrl(address),
    ]),
  );
  TestBed.inject(OverlayService).open(DialogShowMediaComponent, { data: { media }, label: '' });
  const element = document.querySelector<HTMLImageElement | HTMLVideoElement>('img, video');
  const text = document.querySelector('dialog p')?.textContent;
  // With no address at all there is neither tag, and the paragraph shows the bare key, as no
  // translations are loaded.
  expect(element ? `${element.tagName} ${element.src}` : text).toBe(shown);
  document.querySelector('button')?.click();
  expect(document.querySelector('dialog')).toBeNull();
});
