/*
 * Runs DisplayToast and collects what appears in one list for both hosts: the mocked phone call
 * pushes its text, and on the web the toast block is read after the run.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { Config } from '#lib/shared/config';
import { platform } from '#platform';

useActions();

let texts: string[];
beforeEach(() => {
  // With fake timers the web toast does not hide itself while a test looks at it.
  vi.useFakeTimers();
  texts = [];
  TestBed.inject(TranslateService).setTranslation('en', { saved: 'It is <b>saved</b>' });
  vi.spyOn(platform.device, 'showToast').mockImplementation((text) => void texts.push(text));
  document.body.innerHTML = '<div id="app-toast" hidden>T</div>';
});
afterEach(() => document.body.replaceChildren());

const block = () => document.getElementById('app-toast');

function show(values: object): void {
  const { reports } = execute('DisplayToast', values as Record<string, unknown>);
  expect(reports).toMatchObject([{ result: 'success' }]);
  // A block that is still hidden means that no toast was shown, so nothing is collected.
  if (Config.IS_WEB && !block()?.hidden) {
    texts.push(block()?.textContent ?? '');
  }
}

// In the fourth row pageData.text is the raw 'saved', not its translation; 'saved!' is no known
// key and comes out unchanged. The empty result in the last row shows no toast.
it.each([
  [{ text: 'saved' }, ['It is <b>saved</b>']],
  [{ text: 'No key' }, ['No key']],
  [{ text: 'saved', evalText: '1 + 1' }, ['2']],
  [{ text: 'saved', evalText: 'pageData.text + "!"' }, ['saved!']],
  [{ text: 'saved', evalText: '""' }, []],
])('%j shows %j', (values, expected) => {
  show(values);
  expect(texts).toEqual(expected);
});

it('reports each message of an expression', () => {
  const outcome = execute('DisplayToast', { evalText: 'rxjs.of("a", "b", "c")' });
  expect(outcome.reports).toHaveLength(3);
});
