/*
 * Builds a QueryService for tests from a minimal global configuration, empty stores and fixed
 * credentials. The configuration is static and so outlasts the call until something replaces it.
 * TestBed refuses to be configured once something has been injected, so a test can call this once,
 * and before it injects anything else.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { QueryService } from '#variant/actions/framework/http/query.service';

/** The client of a project with these settings, for the user "ann" with the password "secret". */
export function createQueryService(settings: Partial<ProjectGlobalConfig> = {}): QueryService {
  // Settings replace whole entries: a test that gives an apiHeader gets none of the defaults
  // inside it.
  StaticConfig.config.globalConfigDecoded = {
    apiHeader: { headers: [], authenticationKey: '' },
    cognitoIdentity: {},
    ...settings,
  } as unknown as ProjectGlobalConfig;
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      { provide: AccessStoreService, useValue: {} },
      { provide: UpdateStoreService, useValue: {} },
      { provide: TranslateService, useValue: { getCurrentLang: () => 'en' } },
    ],
  });
  const query = TestBed.inject(QueryService);
  query.setCredentials({ userName: of('ann'), password: of('secret') });
  return query;
}
