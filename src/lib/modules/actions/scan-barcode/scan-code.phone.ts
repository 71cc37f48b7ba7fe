import { NavigationStart } from '@angular/router';
import type { Router } from '@angular/router';
import { concatMap, defer, filter, from, map, merge, of, take } from 'rxjs';
import type { Observable } from 'rxjs';
import { openCamera } from '#lib/actions/capture/open-camera';
import type { BarcodeData } from '#lib/config-forms/definitions/context';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { ScanSettings } from './scan-settings';

/** Emits what the scanner reads or, while the test mode is on, what the user types. Fails when he gives up. */
export function scanCode(settings: ScanSettings): Observable<BarcodeData> {
  const isTest = settings.evalMobileTestMode
    ? StaticServiceAccessor.getService('evalService').getValue(settings.evalMobileTestMode)
    : of(false);
  return isTest.pipe(
    take(1),
    concatMap((test) => (test ? executeWithModal() : executeRealScan(settings))),
  );
}

function executeRealScan({ torchOn }: ScanSettings): Observable<BarcodeData> {
  return openCamera({ use: 'code', isLit: torchOn }).pipe(
    map(({ code }) => {
      console.log('Scanner closed');
      return code as BarcodeData;
    }),
  );
}

/** The test page stays: what comes after the scan leads away from it. */
function executeWithModal(): Observable<BarcodeData> {
  const router = StaticServiceAccessor.getService('router');
  return from(router.navigateByUrl(`${Config.PATH_PREFIX}scan-test`)).pipe(
    concatMap(() => waitForPageResponse(router)),
    map((text) => ({ text, format: 'QR_CODE' })),
  );
}

/** Fails when the user leaves the page without an answer. */
function waitForPageResponse(router: Router): Observable<string> {
  const { dynamicEvents } = StaticServiceAccessor.getService('transferService');
  const answers = defer(() => dynamicEvents).pipe(
    filter((event) => event.type === 'ScanDone'),
    map(({ data }) => data.scanValue),
  );
  const leaving = router.events.pipe(
    filter((event) => event instanceof NavigationStart),
    map((): string => {
      throw new Error('cancelled');
    }),
  );
  return merge(answers, leaving).pipe(take(1));
}
