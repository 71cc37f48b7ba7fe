/*
 * Checks how SyncHelper puts an address together from the base in the global configuration, an
 * address of its own and a suffix, which may be an expression. A small evaluator replaces the real
 * service and knows only the names in the context, here "site".
 */
import { firstValueFrom, of } from 'rxjs';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { SyncHelper } from './sync-helper';

beforeEach(() => {
  // Gives null for an unknown name, which is what leads to the failure "cannot be evaluated".
  const evaluate = (suffix: string, context: Record<string, string>) =>
    suffix && !(suffix in context) ? null : of(context[suffix] ?? '');
  StaticServiceAccessor.setService('evalService', { evaluate });
});
afterEach(() => StaticServiceAccessor.instanciatedServices.clear());

function getUrl(
  apiBaseUrl: string,
  url: string | null,
  suffix: string | null,
  evaluate: boolean,
): Promise<string> {
  StaticConfig.config.globalConfigDecoded = { apiBaseUrl } as ProjectGlobalConfig;
  return firstValueFrom(SyncHelper.getUrlWithSuffix(url, suffix, evaluate, { site: '/north' }));
}

// An address of its own wins over base and suffix. The others are joined as they are, so "/api/"
// and "/items" keep both slashes.
it.each([
  ['/api', 'http://own', 'site', true, 'http://own'],
  ['/api/', null, '/items', false, '/api//items'],
  ['/api', null, null, false, '/api'],
  ['', null, '/items', false, '/items'],
  ['/api', null, 'site', true, '/api/north'],
  ['', null, null, true, ''],
])(
  'makes of %j, %j and %j (evaluated: %j) the address %j',
  async (base, url, suffix, evaluate, address) => {
    expect(await getUrl(base, url, suffix, evaluate)).toBe(address);
  },
);

// Failures have to come through the Observable: getUrl is not async, so an error thrown directly
// would escape "rejects".
it.each([
  ['', '', false, 'at least baseUrl or suffix should be defined'],
  ['/api', 'nobody', true, 'cannot be evaluated'],
])('fails for %j and %j (evaluated: %j)', async (base, suffix, evaluate, message) => {
  await expect(getUrl(base, null, suffix, evaluate)).rejects.toThrow(message);
});
