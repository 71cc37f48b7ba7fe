/*
 * Saves a state with secrets in it and looks at what lies in the plain settings, then at what
 * comes back. The open text holds null where a secret was, while the secrets themselves depend on
 * an entry of the secure store. Both tests start from the same state, in which one text is secret
 * under some names and harmless under others.
 */
import { TestBed } from '@angular/core/testing';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { ConfigLocalStorageService } from './config-local-storage.service';
import type { SavedState } from './loading-settings';

const phone = useTestPlatform();
// The known secrets outlive a single test, so they are cleared after each.
afterEach(() => TypedSecrets.forget());

/** The user "demo" has typed his name for a password, and both were carried on. */
function createState(): SavedState {
  // The same text serves as login and password, so a value alone cannot tell whether it is secret.
  // The password is followed to 'entry' and the login to 'user', and just the first of these may
  // be hidden.
  TypedSecrets.add('pin', 'demo');
  TypedSecrets.follow('formData.inProgressFormValue.pin', 'demo', 'entry');
  TypedSecrets.follow('formData.inProgressFormValue.login', 'demo', 'user');
  const form = { login: 'demo', pin: 'demo' };
  return {
    projectCode: 'p_1',
    projectTag: 'PROD',
    pageData: { currentRoute: 'home', entryData: { pins: [{ pin: 'demo' }], pin: 'other' } },
    nonPersistedStoreData: { p_1_entry: 'demo', p_1_user: 'demo', p_1_cognitoToken: 'a.b.c' },
    flows: { signIn: { formData: form, entry: 'demo' } },
    history: [{ page: 'login', pageData: { entryData: { formData: { baseDocument: form } } } }],
    databaseName: 'demo',
  };
}

const createStorage = () => TestBed.inject(ConfigLocalStorageService);

it('keeps no secret in the clear, and all of the state for a restart', () => {
  const state = createState();
  createStorage().saveState(state);
  const stored = JSON.parse(phone.settings.get('localStorageState')!) as SavedState;
  // Name and value decide together: `pin` with 'demo' becomes null, but `pin` with 'other' stays,
  // as do `login` and `databaseName` with 'demo'. The entry 'p_1_entry' is judged as 'entry',
  // without the project's prefix. The token is hidden although nobody registered it here.
  expect(stored).toEqual({
    ...state,
    pageData: { currentRoute: 'home', entryData: { pins: [{ pin: null }], pin: 'other' } },
    nonPersistedStoreData: { p_1_entry: null, p_1_user: 'demo', p_1_cognitoToken: null },
    flows: { signIn: { formData: { login: 'demo', pin: null }, entry: null } },
    history: [
      {
        page: 'login',
        pageData: { entryData: { formData: { baseDocument: { login: 'demo', pin: null } } } },
      },
    ],
  });

  // What was secret before the restart is so after it.
  TypedSecrets.forget();
  const restored = createStorage().getSavedState();
  expect(restored).toEqual(state);
  // Saving again hides the same values although the known secrets were forgotten, because
  // restoring a secret registers it anew.
  createStorage().saveState(restored);
  expect(JSON.parse(phone.settings.get('localStorageState')!)).toEqual(stored);
});

it('keeps the state without its secrets when these are gone', () => {
  createStorage().saveState(createState());
  // Without this entry nothing can be put back, so the nulls of the open text remain and the rest
  // is still usable.
  phone.secureStore.remove('localStorageState');
  const { flows } = createStorage().getSavedState();
  expect(flows?.['signIn']).toEqual({ formData: { login: 'demo', pin: null }, entry: null });
});
