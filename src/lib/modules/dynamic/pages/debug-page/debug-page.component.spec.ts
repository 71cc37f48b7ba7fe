/*
 * Creates the debug page over a mocked log and compares both the calls that fetch the lines and
 * the text they are shown as.
 */
import { TestBed } from '@angular/core/testing';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { Config } from '#lib/shared/config';
import { LogWriter } from '#variant/shared/log/log-writer';
import { DebugPageComponent } from './debug-page.component';

it('lists the lines of the loaded project, and all that stay on the device', () => {
  StaticConfig.config.code = 'visits';
  // Local time, as the page formats it, so the result holds in any time zone; month 2 is March.
  const timestamp = new Date(2021, 2, 5, 14, 7, 9).getTime();
  // Mocked before the component exists, since its fields read the log on creation. Each line
  // repeats the name of its log as the message, which tells the two lists apart.
  const getAll = vi
    .spyOn(LogWriter, 'getAll')
    .mockImplementation((log, code) => [{ code, timestamp, type: 'Info', message: log }]);
  TestBed.configureTestingModule({
    providers: [{ provide: BackButtonService, useValue: {} }],
  });
  const fixture = TestBed.createComponent(DebugPageComponent);
  fixture.detectChanges();

  const lines = [...(fixture.nativeElement as HTMLElement).querySelectorAll('p')];
  expect(getAll.mock.calls).toEqual([
    ['synchronized', 'visits'],
    ['local', null],
  ]);
  expect(lines.map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim())).toEqual([
    `05/03/21, 14:07:09 ${Config.IS_WEB ? '' : 'visits '}Info synchronized`,
    '05/03/21, 14:07:09 Info local',
  ]);
});
