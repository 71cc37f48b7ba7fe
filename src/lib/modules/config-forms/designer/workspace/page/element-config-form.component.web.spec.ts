/*
 * Plays one story from start to end: a panel is opened and typed into, the configuration loses it,
 * and the form must still offer to copy what was typed. The pieces are shared through
 * OpenPiecesService, so the test writes to them directly and uses the rendered buttons only for
 * the steps after the deletion.
 */
import { TestBed } from '@angular/core/testing';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { ElementClipboardService } from './element-clipboard.service';
import { ElementConfigFormComponent } from './element-config-form.component';

useTestPlatform();

it('lets copy what was typed for an element that somebody else deletes', () => {
  registerTestKinds();
  const panel = storedPiece('Panel', 'a');
  useConfiguration([storedPage('home', { elements: [panel] })]);
  startDesigner();
  const fixture = TestBed.createComponent(ElementConfigFormComponent);
  const form = fixture.nativeElement as HTMLElement;
  const press = (text: string) => {
    const buttons = [...form.querySelectorAll('button')];
    buttons.find(({ textContent }) => textContent.trim() === text)?.click();
    fixture.detectChanges();
  };
  StaticOnlineConfig.updateFocusedElement(panel);
  const openPieces = TestBed.inject(OpenPiecesService);
  openPieces.open(panel).write('text', 'typed');

  // This configuration has the same page without the panel. The reread has to follow it, as it is
  // what confronts the open piece with the deletion before the form is drawn.
  useConfiguration([storedPage('home')]);
  openPieces.reread('a');
  fixture.detectChanges();
  press('a');
  const copy = vi.spyOn(TestBed.inject(ElementClipboardService), 'copyElement');
  press('Copier élément');
  // The typed text must be in the copy, since the configuration no longer has the element to copy
  // from.
  expect(copy.mock.lastCall?.[0].object).toMatchObject({ id: 'a', text: 'typed' });
  press('Annuler');
  expect(form.textContent).toContain('Faites un clic droit');
});
