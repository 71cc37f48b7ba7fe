/*
 * Checks what followers of a key receive, when a persisted value wins over the one in memory, and
 * what the reports contain. Setting a value keeps it in memory, and a third argument of true also
 * writes it to the platform's settings. The same argument on reading takes the value from there.
 */
import { TestBed } from '@angular/core/testing';
import { Config } from '#lib/shared/config';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { Store } from './store';

describe('Store', () => {
  const phone = useTestPlatform();
  let store: Store;

  beforeEach(() => (store = TestBed.inject(Store)));
  // `Config` is shared between cases, so the phone target set in the last one has to be undone.
  afterEach(() => (Config.PLATFORM_TARGET = Config.PLATFORMS.WEB));

  it('tells those who follow a key of each new value, and only of new ones', () => {
    const values: unknown[] = [];
    const list = ['a'];
    store.getData('key').subscribe((value) => values.push(value));
    store.setData('key', list);
    store.setData('other', 1);
    // The same list object again emits nothing, but the equal new array on the next line does:
    // values are compared by identity.
    store.setData('key', list);
    store.setData('key', ['a']);
    store.removeData('key');
    expect(values).toEqual([undefined, list, ['a'], undefined]);
  });

  it('answers once where one answer is asked for', () => {
    const answers: unknown[] = [];
    store.getData('key', 'oneAnswer').subscribe({
      next: (value) => answers.push(value),
      complete: () => answers.push('complete'),
    });
    // Comes after the single answer has completed, so it must not show up.
    store.setData('key', 1);
    expect(answers).toEqual([undefined, 'complete']);
  });

  it('takes the persisted value over the one in memory when it reloads', () => {
    store.setData('key', 1, true);
    store.setData('key', 2);
    expect(store.getData('key', 'static')).toBe(2);
    expect(store.getData('key', 'static', true)).toBe(1);
    store.setData('lost', 1);
    expect(store.getData('lost', 'static', true)).toBeNull();
    // Without true only the value in memory goes, so a reload finds the persisted 1 again.
    store.removeData('key');
    expect(store.getData('key', 'static', true)).toBe(1);
    store.removeData('key', true);
    expect(store.getData('key', 'static', true)).toBeNull();
  });

  it('keeps a value in memory when it cannot be persisted', () => {
    const cycle: Record<string, unknown> = {};
    // A value that contains itself has no JSON text, so persisting throws, but memory must already
    // hold it.
    cycle['self'] = cycle;
    expect(() => store.setData('key', cycle, true)).toThrow(TypeError);
    expect(store.getData('key', 'static')).toBe(cycle);
    store.setData('key', undefined, true);
    expect(phone.settings.keys()).toEqual([]);
  });

  it('reports what belongs to projects', () => {
    const foreign = ['localStorageConfig', '__IS_FIRST_RUN__', 'Cognito.user'];
    // This text would fail to parse, so the reports must leave such keys out without failing on
    // them.
    foreign.forEach((key) => phone.settings.set(key, 'no JSON'));
    store.setData('1234_user', 'Ada', true);
    store.setData('localStorageState', {}, true);
    // Kept in memory only, so it appears in the state but not among the persisted data.
    store.setData('1234_page', 1);
    phone.settings.set('app_first_kinds', 'Label,Button');
    expect(store.getAllData()).toEqual({ '1234_user': 'Ada' });
    expect(store.getStoreState()).toEqual({ '1234_user': 'Ada', '1234_page': 1 });
  });

  it('finds no value in an empty setting of the phone', () => {
    // Only on the phone does empty text count as missing; elsewhere it would go to `JSON.parse`,
    // which throws on it.
    Config.PLATFORM_TARGET = Config.PLATFORMS.MOBILE_NATIVE;
    phone.settings.set('key', '');
    expect(store.getData('key', 'static', true)).toBeNull();
  });
});
