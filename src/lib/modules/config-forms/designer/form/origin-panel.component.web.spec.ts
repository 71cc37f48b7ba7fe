/*
 * Draws the origin panel in a browser document and works it through its select box and its menu.
 * The first test takes a piece away from an origin that the list doesn't offer. The second saves
 * an origin that stands inside another open piece, and checks the follower, the number of commits,
 * the element in hand and the changes that remain.
 */
import { CdkMenuTrigger } from '@angular/cdk/menu';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { BehaviorSubject } from 'rxjs';
import { forgetCommits, startDesigner } from '#lib/config-management/online/testing/designer';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPiece } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { OpenPiecesService } from './open-pieces.service';
import { OriginPanelComponent } from './origin-panel.component';

useTestPlatform();

/**
 * Looks the piece up at each call, as a save puts new objects in place of the old ones.
 */
const find = (id: string) => ConfigBrowserService.getConfigPieceById(id) as StoredPiece;

it('frees a piece from an origin that is not offered', () => {
  registerTestKinds();
  const follower = storedPiece('Panel', 'follower', { inheritData: { origin: 'unnamed' } });
  const origin = storedPiece('Panel', 'unnamed', { inheritData: { isOrigin: true } });
  useConfiguration([storedPage('home', { elements: [origin, follower] })]);
  startDesigner();
  const part = TestBed.inject(OpenPiecesService).open(follower);
  const panel = TestBed.createComponent(OriginPanelComponent);
  panel.componentRef.setInput('part', part);
  panel.detectChanges();
  const select = (panel.nativeElement as HTMLElement).querySelector('select') as HTMLSelectElement;
  // The origin has no label, and still the select has to show that it is followed.
  expect(select.value).toBe('unnamed');
  select.value = '';
  select.dispatchEvent(new Event('change'));
  // The chosen value matches no origin on offer, so choose() passes null on and the link is
  // cleared.
  expect(part.inheritData.origin).toBeNull();
});

it.each([
  { button: 'NE PAS Supprimer', left: 1 },
  { button: 'SUPPRIMER', left: 0 },
])('saves an origin in one commit: $button', async ({ button, left }) => {
  registerTestKinds();
  const inner = storedPiece('Panel', 'origin', { inheritData: { isOrigin: true } });
  // Its child "own" has no counterpart in the origin. Saving with removal leaves 0 children,
  // saving without it leaves 1.
  const follower = storedPiece('Panel', 'follower', {
    inheritData: { origin: 'origin' },
    elements: [storedPiece('Panel', 'own')],
  });
  const outer = storedPiece('Panel', 'outer', { colour: 'red', elements: [inner] });
  useConfiguration([storedPage('home', { elements: [outer, follower] })]);
  const { pending } = startDesigner();
  // Has to exist before the save, which reads the element in hand from its current value.
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});
  StaticOnlineConfig.updateFocusedElement(find('outer'));

  const openPieces = TestBed.inject(OpenPiecesService);
  const piece = openPieces.open(find('outer'));
  // These two changes belong to the outer piece and must not be saved along with the inner one.
  piece.write('text', 'still typed');
  piece.write('colour', null);
  const part = piece.part(piece.readList('elements')[0]);
  part.write('text', 'to save');
  part.write('inheritData', { isOrigin: true, originLabel: 'Main' });
  const panel = TestBed.createComponent(OriginPanelComponent);
  panel.componentRef.setInput('part', part);
  panel.detectChanges();
  // The menu opens in an overlay outside the component, so its entries are searched for in the
  // whole document.
  panel.debugElement.query(By.directive(CdkMenuTrigger)).injector.get(CdkMenuTrigger).open();
  const entries = document.querySelectorAll<HTMLElement>('[cdkMenuItem]');
  [...entries].find(({ textContent }) => textContent.trim().startsWith(button))?.click();

  expect(find('follower').object).toMatchObject({ text: 'to save' });
  expect(find('follower').object['elements']).toHaveLength(left);
  // The origin and its follower both change, but in a single commit.
  expect(await pending.countCommits('1234', 'dev')).toBe(1);
  // Compared by identity: the element in hand must be the newly stored object and not the one from
  // before the save.
  expect(StaticOnlineConfig.focusedElement.value.raw).toBe(find('outer'));
  // Text and colour make 2. The changes made to the inner piece are stored by now and no longer
  // count for the outer one.
  expect(openPieces.changed.map(({ id, changeCount }) => [id, changeCount])).toEqual([
    ['outer', 2],
  ]);
  expect(openPieces.changed[0].values).toMatchObject({ text: 'still typed', colour: null });
  await forgetCommits(pending);
});
