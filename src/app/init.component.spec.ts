import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { platform } from '#platform';
import { CodeLoadingService } from './code-loading.service';
import { InitComponent } from './init.component';
import { StaticLoadingError } from './static-loading-error';

it.each([
  { connection: 'wifi', failure: new Error('broken'), text: 'error.codedl.unknowError: broken' },
  { connection: 'none', failure: 'just a text', text: 'error.codedl.nointernetjust a text' },
  { connection: 'none', failure: { status: 0 }, text: 'error.codedl.nointernet{"status":0}' },
] as const)('shows the failure "$text"', ({ connection, failure, text }) => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(platform.device, 'connectionType').mockReturnValue(connection);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideTranslateService(),
      { provide: CodeLoadingService, useValue: { routeCalled: vi.fn() } },
    ],
  });
  const fixture = TestBed.createComponent(InitComponent);
  StaticLoadingError.errorSubj.next('an earlier failure');
  StaticLoadingError.errorSubj.next(failure);
  fixture.detectChanges();
  expect((fixture.nativeElement as HTMLElement).textContent.trim()).toBe(text);
});
