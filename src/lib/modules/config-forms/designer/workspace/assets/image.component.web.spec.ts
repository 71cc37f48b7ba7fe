/*
 * Drives the image screen through its rendered fields and buttons, with a fake server that the
 * test answers by hand. One file is listed, a forbidden name is tried, then an allowed one, and
 * the requests, notices and reloads are compared with what each step should cause.
 */
import { TestBed } from '@angular/core/testing';
import { SERVER, startDesigner } from '#lib/config-management/online/testing/designer';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { ImageComponent } from './image.component';

useTestPlatform();

it('renames files of older projects, but not to what marks a name in pages', () => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  const { http, notices, reloads } = startDesigner();
  const screen = TestBed.createComponent(ImageComponent);
  const element = screen.nativeElement as HTMLElement;
  const address = `${SERVER}/v2/project/1234/asset`;
  const asset = { api_id: '1', name: 'van', path: 'van.png', project: '1234' };
  http.expectOne(address).flush([asset]);
  screen.detectChanges();

  const save = (name: string) => {
    const input = element.querySelector('[aria-label="Nom"]') as HTMLInputElement;
    input.value = name;
    input.dispatchEvent(new Event('input'));
    [...element.querySelectorAll('button')]
      .find((button) => button.textContent.includes('Sauvegarder'))
      ?.click();
  };
  // The verification that follows fails if this refused name has sent any request.
  save('my__van');
  http.verify();
  save('truck');
  const request = http.expectOne({ url: address, method: 'PUT' });
  expect(request.request.body).toEqual({ asset: { ...asset, name: 'truck' } });
  request.flush({});
  // A rename is followed by a second read of the list, which must be answered before the success
  // notice appears.
  http.expectOne(address).flush([]);
  expect(notices).toEqual([
    "Le nom de l'image ne dois pas contenir __ (double underscore)",
    'Sauvegarde effectuée avec succès',
  ]);
  expect(reloads).toEqual(['WebSaveConfig']);
});
