/*
 * Saves translation tables and reads the outcome in two places: the shared StaticConfig, which is
 * set up again before each test, and the commits pending at the designer. One save is accepted,
 * the other refused.
 */
import { TestBed } from '@angular/core/testing';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { forgetCommits, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';
import { TranslationsService } from './translations.service';

useTestPlatform();

let designer: Witness;
const before = { en: { save: 'Save', other: 'Other' }, fr: { save: 'Enregistrer' } };

beforeEach(() => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  designer = startDesigner();
  StaticConfig.config.translations = before;
});
afterEach(() => forgetCommits(designer.pending));

it('records the texts of several languages in one commit, and shows them', async () => {
  // A table replaces its whole locale, so en repeats other to keep it; fr is not named and stays.
  const tables = { en: { save: 'Keep', other: 'Other' }, de: { save: 'Sichern' } };
  expect(TestBed.inject(TranslationsService).save(tables)).toBe(true);
  expect(StaticConfig.translations).toEqual({ ...before, ...tables });
  // save answers at once but getCommits is asynchronous, so the check is repeated until the one
  // commit shows.
  await vi.waitFor(async () => {
    const commits = await designer.pending.getCommits('1234', 'dev');
    expect(commits.map(({ impactedConfig }) => impactedConfig)).toEqual([
      { translations: { ...before, ...tables } },
    ]);
  });
});

it('leaves everything as it was when it is refused', () => {
  // The new tables are already in place when the refusal comes, so save has to set the old ones
  // back.
  StaticOnlineConfig.currentGitCommit = 'c1';
  expect(TestBed.inject(TranslationsService).save({ en: {} })).toBe(false);
  expect(StaticConfig.translations).toEqual(before);
});
