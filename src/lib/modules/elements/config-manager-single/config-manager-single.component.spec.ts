/*
 * Checks both outcomes of pressing the button of ConfigManagerSingle: a project that the server
 * knows is launched, and a refused one launches nothing.
 */
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';

const page = useTestPage();

it.each([{ isKnown: true }, { isKnown: false }])(
  'makes a project the one of the application when the server knows it: $isKnown',
  ({ isKnown }) => {
    vi.spyOn(console, 'error').mockReturnValue();
    const launchReload = vi
      .spyOn(TestBed.inject(ConfigReloadService), 'launchReload')
      .mockReturnValue(undefined);
    vi.spyOn(TestBed.inject(ConfigAccessorService), 'getConfigInfo').mockReturnValue(
      isKnown ? of({ projectCode: 'a', tag: 'T' }) : throwError(() => new Error('refused')),
    );
    page.show('ConfigManagerSingle');
    page.find('button').click();
    // Comparing the whole list of calls also rules out a second launch.
    expect(launchReload.mock.calls).toEqual(
      isKnown ? [['ConfigManagerSingleLoadCode', 'a', 'T']] : [],
    );
  },
);
