/*
 * Checks two of the notes of ClosedPageComponent by looking for their French wording in the
 * rendered text: the one for a page that no device would open, and the one for a page absent from
 * the configuration. Each case sets up the static configuration and the current state first,
 * because the component reads them while it renders.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { CurrentState } from '#lib/config-management/model/state/static-config';
import {
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPage } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { ClosedPageComponent } from './closed-page.component';

useTestPlatform();

// Only the first row meets all conditions; each of the others changes a single one of them, so a
// dropped condition makes a row fail.
it.each([
  { loginTest: '', isUnchecked: true, page: {}, isLocked: true },
  { loginTest: '', isUnchecked: true, page: { loginProtected: false }, isLocked: false },
  { loginTest: 'true', isUnchecked: true, page: {}, isLocked: false },
  { loginTest: undefined, isUnchecked: true, page: {}, isLocked: false },
  { loginTest: '', isUnchecked: false, page: {}, isLocked: false },
])(
  'tells of a page that opens here alone: $isLocked with the test "$loginTest", $page, unchecked $isUnchecked',
  ({ loginTest, isUnchecked, page, isLocked }) => {
    // A page without loginProtected counts as protected, which is why the rows with an empty page
    // object test a protected one.
    const stored = { class: 'PageBasic', object: { route: 'form', elements: [], ...page } };
    useConfiguration([stored as unknown as StoredPage]);
    // Follows useConfiguration, so that the login test is set on the configuration this case uses.
    Object.assign(StaticConfig.globalConfigRaw.object, { loginTest });
    StaticConfig.currentState = new BehaviorSubject({
      entryData: {},
      currentRoute: 'form',
      flowData: null,
    } as CurrentState);
    // The component has no providers of its own, so it is given this same instance and sees the
    // switch.
    TestBed.inject(ConfigParametersService).loginCheckChange(isUnchecked);

    const fixture = TestBed.createComponent(ClosedPageComponent);
    // Nothing is rendered before this call. The router has not gone to a dynamic page here, so
    // neither of the two notes that come before the locked one in the template takes its place.
    fixture.detectChanges();
    const text = (fixture.nativeElement as HTMLElement).textContent;
    expect(text.includes("« form » ne s'ouvrira sur aucun appareil")).toBe(isLocked);
  },
);

it.each([
  { route: 'form', isMissing: false },
  { route: 'nowhere', isMissing: true },
])('tells that the page "$route" is missing: $isMissing', ({ route, isMissing }) => {
  useConfiguration([storedPage('form')]);
  StaticConfig.currentState = new BehaviorSubject({ currentRoute: '' } as CurrentState);
  // The component takes the route from the third segment, and only if the second is
  // 'dynamic-page'; the getter is replaced so that no real navigation is needed.
  vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue(`/main/dynamic-page/${route}`);
  const fixture = TestBed.createComponent(ClosedPageComponent);
  fixture.detectChanges();
  const text = (fixture.nativeElement as HTMLElement).textContent;
  expect(text.includes("n'appartient pas à la configuration")).toBe(isMissing);
});
