/*
 * Checks that a file which arrives late is added only if the project and branch in which it was
 * chosen are still open. The test holds the file back in a Subject, opens something else in
 * between and then lets it arrive. Otherwise the version must stay without the file and a notice
 * must say so.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { SERVER, startDesigner } from '#lib/config-management/online/testing/designer';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { AssetManagementService } from '#variant/config-management/loading/assets/asset-management.service';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { AssetComponent } from './asset.component';

useTestPlatform();

it.each([
  { opened: 'nothing else', open: () => undefined, isAdded: true },
  {
    opened: 'another branch',
    // The cases change the shared state directly, without a reload, so only the check on arrival
    // can notice it.
    open: () => (StaticOnlineConfig.currentGitBranch = 'other'),
    isAdded: false,
  },
  { opened: 'another project', open: () => (StaticConfig.config.code = '5678'), isAdded: false },
])('adds a file where it was chosen, also when it comes late: $opened opened', (given) => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  const file = new Subject<void>();
  const files = { getAndSaveAssets: () => file };
  const { http, notices } = startDesigner({ provide: AssetManagementService, useValue: files });
  const screen = TestBed.createComponent(AssetComponent);
  const element = screen.nativeElement as HTMLElement;
  const press = (text: string) => {
    // The buttons depend on the list and on the previous press, so the view is drawn before each
    // search.
    screen.detectChanges();
    [...element.querySelectorAll('button')]
      .find((button) => button.textContent.includes(text))
      ?.click();
  };
  // Answers the request for the list that the component sends when it is created.
  http
    .expectOne((request) => request.url.startsWith(SERVER))
    .flush([{ id: '1', assetName: 'van.png', serverUr: '' }]);
  press('Tous les assets');
  press('Utiliser dans la version actuelle');
  given.open();
  // The fetch ends only here, after `given.open()`; the other way round, all cases would add the
  // file.
  file.next();
  const names = StaticConfig.getWholeConfig().assets.map(({ name }) => name);
  expect(names).toEqual(given.isAdded ? ['van.png'] : []);
  expect(notices).toEqual(
    given.isAdded ? [] : [expect.stringMatching(/^van\.png n'est pas ajouté/)],
  );
});
