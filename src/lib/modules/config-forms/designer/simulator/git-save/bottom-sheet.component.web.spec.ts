/*
 * Opens the sheet on a page with one piece that has unsaved typing and one whose text is still a
 * placeholder, and expects one warning for each.
 */
import { TestBed } from '@angular/core/testing';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { startDesigner } from '#lib/config-management/online/testing/designer';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { BottomSheetComponent } from './bottom-sheet.component';

useTestPlatform();

it('names what a push would leave out or send unfinished', async () => {
  registerTestKinds();
  const typed = storedPiece('Panel', 'typed', { text: 'old' });
  const elements = [typed, storedPiece('Panel', 'new', { text: 'Texte label à définir' })];
  useConfiguration([storedPage('home', { elements })]);
  startDesigner();
  // Writes to the open piece without saving it, which is what brings up the first warning.
  TestBed.inject(OpenPiecesService).open(typed).write('text', 'newer');
  const sheet = TestBed.createComponent(BottomSheetComponent);
  const element = sheet.nativeElement as HTMLElement;
  // The warnings are set only after the commits have been read asynchronously, so the check
  // renders and compares again until it holds.
  await vi.waitFor(() => {
    sheet.detectChanges();
    const warnings = [...element.querySelectorAll('.note')].map(({ textContent }) => textContent);
    expect(warnings).toEqual([
      'Pas encore enregistré, donc pas envoyé : typed',
      'Encore « Texte à définir » : new (home)',
    ]);
  });
});
