/*
 * Adds and withdraws two questions with Config.IS_WEB mocked both ways, and reads from a cancelled
 * beforeunload event whether closing is held up.
 */
import { NEVER, of } from 'rxjs';
import { Config } from '#lib/shared/config';
import { UnsavedPageService } from './unsaved-page.service';

const isClosingAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

it.each([
  { isWeb: true, platform: 'browser' },
  { isWeb: false, platform: 'phone' },
])('has the $platform ask before it closes only while something is unsaved', ({ isWeb }) => {
  vi.spyOn(Config, 'IS_WEB', 'get').mockReturnValue(isWeb);
  const page = new UnsavedPageService();
  // Two separate functions, so that withdrawing one leaves the other in place.
  const [remarks, plan] = [of(true), of(true)].map((answer) => () => answer);
  expect(isClosingAsked()).toBe(false);
  page.add(remarks);
  page.add(plan);
  page.withdraw(remarks);
  expect(isClosingAsked()).toBe(isWeb);
  page.withdraw(plan);
  expect(isClosingAsked()).toBe(false);

  page.add(plan);
  // NEVER keeps the departure from ending, so the question has to be gone before that.
  page.leave(() => NEVER).subscribe();
  expect(isClosingAsked()).toBe(false);
});
