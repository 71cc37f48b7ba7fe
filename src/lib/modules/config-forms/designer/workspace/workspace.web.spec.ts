import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { SERVER, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/tree/testing/test-configuration';
import type { StoredPiece } from '#lib/documents/config-document';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { ElementConfigFormComponent } from './page/element-config-form.component';
import { PageFormComponent } from './page/page-form.component';
import { GitComponent } from './versions/git.component';

useTestPlatform();

let designer: Witness;

beforeEach(() => {
  registerTestKinds();
  const elements = ['a', 'b'].map((id, order) => storedPiece('Panel', id, { order }));
  useConfiguration([storedPage('home', { elements }), storedPage('list')]);
  designer = startDesigner();
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});
});
afterEach(async () => {
  await designer.pending.changeCommits('1234', 'dev', () => []);
});

const focus = (id: string) => {
  const stored = ConfigBrowserService.getConfigPieceById(id);
  StaticOnlineConfig.updateFocusedElement(stored as NonNullable<typeof stored>);
};
const idsOnPage = () =>
  ConfigBrowserService.getPage('home')?.object.elements?.map(({ object }) => object.id);

function press(screen: ComponentFixture<unknown>, text: string): void {
  const element = screen.nativeElement as HTMLElement;
  const button = [...element.querySelectorAll('button')].find((each) =>
    each.textContent.includes(text),
  );
  expect(button, text).toBeDefined();
  button?.click();
  screen.detectChanges();
}

it('adds an element after the one in hand, which then is the new one', () => {
  const panel = StaticDecoder.configHelperDeclarations[0];
  StaticDecoder.elementDeclarations = [
    { ...panel, elementType: 'block', elementCategory: 'basic' } as never,
  ];
  const screen = TestBed.createComponent(PageFormComponent);
  screen.detectChanges();
  focus('a');
  press(screen, 'Panel');
  StaticDecoder.elementDeclarations = [];
  const added = StaticOnlineConfig.focusedElement.value.raw?.object.id;
  expect(idsOnPage()).toEqual(['a', added, 'b']);
});

it('deletes the element in hand when the designer is sure', async () => {
  const screen = TestBed.createComponent(ElementConfigFormComponent);
  focus('b');
  await screen.whenStable();
  screen.detectChanges();
  designer.agrees = false;
  press(screen, 'Supprimer');
  expect(idsOnPage()).toEqual(['a', 'b']);
  designer.agrees = true;
  press(screen, 'Supprimer');
  expect(idsOnPage()).toEqual(['a']);
  expect(StaticOnlineConfig.focusedElement.value).toEqual({});
});

it('copies an element with what was typed, and with what it has got since', async () => {
  const screen = TestBed.createComponent(ElementConfigFormComponent);
  const stored = ConfigBrowserService.getConfigPieceById('a') as StoredPiece;
  TestBed.inject(OpenPiecesService).open(stored).write('text', 'typed');
  focus('a');
  stored.object['elements'] = [storedPiece('Panel', 'dropped')];
  await screen.whenStable();
  screen.detectChanges();
  press(screen, 'Copier');
  const copy = TestBed.inject(AccessStoreService).getData('copyPasteElement', 'static', true);
  expect(copy).toMatchObject({
    object: { text: 'typed', elements: [{ object: { id: 'dropped' } }] },
  });
});

it('lists branches and commits, and refuses a branch that exists', () => {
  const screen = TestBed.createComponent(GitComponent);
  const answer = (address: string, content: object) =>
    designer.http.expectOne(`${SERVER}/git/1234/${address}`).flush(content);
  answer('get-all-branches', { branches: ['master', 'dev'] });
  answer('get-last-commits/dev', [{ commitId: 'c1', message: 'First', notes: '' }]);
  screen.detectChanges();
  expect((screen.nativeElement as HTMLElement).querySelector('tbody')?.textContent).toContain(
    'First',
  );
  Object.assign(screen.componentInstance, { newBranch: ' dev ' });
  screen.changeDetectorRef.markForCheck();
  (screen.nativeElement as HTMLElement).querySelector('form')?.dispatchEvent(new Event('submit'));
  expect(designer.notices).toEqual(['Branche déjà existante']);
  designer.http.verify();
});

it('asks before a new branch loads the project again, which would drop what is typed', () => {
  const screen = TestBed.createComponent(GitComponent);
  TestBed.inject(OpenPiecesService)
    .open(ConfigBrowserService.getConfigPieceById('a') as StoredPiece)
    .write('text', 'typed');
  designer.http
    .expectOne(`${SERVER}/git/1234/get-all-branches`)
    .flush({ branches: ['master', 'dev'] });
  screen.detectChanges();
  const create = () => {
    Object.assign(screen.componentInstance, { newBranch: 'next' });
    (screen.nativeElement as HTMLElement).querySelector('form')?.dispatchEvent(new Event('submit'));
  };
  designer.agrees = false;
  create();
  designer.http.expectNone(`${SERVER}/git/1234/create-branch/next`);
  designer.agrees = true;
  create();
  designer.http.expectOne(`${SERVER}/git/1234/create-branch/next`);
});
