/*
 * Checks the init screen against a mocked loading service, with failures sent through the static
 * error subject as the real start sends them. One group covers the headline and detail text, the
 * other the rule that a failure allows a single restart.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { platform } from '#platform';
import { CodeLoadingService } from './code-loading.service';
import { InitComponent } from './init.component';
import { StaticLoadingError } from './static-loading-error';

const codeLoadingService = { routeCalled: vi.fn(), restart: vi.fn() };

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideTranslateService(),
      { provide: CodeLoadingService, useValue: codeLoadingService },
    ],
  });
});

it.each([
  { connection: 'wifi', failure: new Error('broken'), text: 'error.codedl.unknowError: broken' },
  { connection: 'none', failure: 'just a text', text: 'error.codedl.nointernetjust a text' },
  { connection: 'none', failure: { status: 0 }, text: 'error.codedl.nointernet{"status":0}' },
] as const)('shows the failure "$text"', ({ connection, failure, text }) => {
  vi.spyOn(platform.device, 'connectionType').mockReturnValue(connection);
  const fixture = TestBed.createComponent(InitComponent);
  // The second failure must replace the first. Both arrive before the first rendering, which works
  // because the component subscribes in its constructor.
  StaticLoadingError.errorSubj.next('an earlier failure');
  StaticLoadingError.errorSubj.next(failure);
  fixture.detectChanges();
  const alert = (fixture.nativeElement as HTMLElement).querySelector('[role=alert]');
  // No translations are loaded, so keys appear as they are: "none" with { status: 0 } gives the
  // no-internet key, then {"status":0}, then the button's key.
  expect(alert?.textContent.trim()).toBe(`${text}loading_retry`);
});

it('starts again, once for each failure, by a press or when the network is back', () => {
  const fixture = TestBed.createComponent(InitComponent);
  const page = fixture.nativeElement as HTMLElement;
  // No failure has arrived yet, so the event must do nothing.
  window.dispatchEvent(new Event('online'));
  expect(codeLoadingService.restart).not.toHaveBeenCalled();

  StaticLoadingError.errorSubj.next('no network');
  fixture.detectChanges();
  page.querySelector('button')?.click();
  // The press has already cleared the message, which leaves this event without effect.
  window.dispatchEvent(new Event('online'));
  expect(codeLoadingService.restart).toHaveBeenCalledOnce();

  // A new failure arms retry again, bringing the total to two.
  StaticLoadingError.errorSubj.next('no network');
  window.dispatchEvent(new Event('online'));
  expect(codeLoadingService.restart).toHaveBeenCalledTimes(2);
});
