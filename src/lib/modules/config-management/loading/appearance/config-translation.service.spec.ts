/*
 * Checks how a project's texts combine with the player's own language files, whichever of the two
 * comes first. Each language file is a subject that the test emits by hand, which lets it choose
 * the moment of arrival. Results are read through the translate service or from the static
 * configuration.
 */
import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateLoader, TranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { ConfigTranslationService } from './config-translation.service';

describe('the texts of a project', () => {
  let files: Record<string, Subject<Record<string, string>>>;
  let translate: TranslateService;
  let service: ConfigTranslationService;
  /** Whether the page is checked when the file that was asked for last arrives. */
  let isFollowed = false;

  beforeEach(() => {
    // New subjects for each test, because a completed one emits no further texts.
    files = { en: new Subject(), fr: new Subject() };
    const getTranslation = (language: string) => {
      // Noted at the call, which shows whether the service started the fetch inside the Angular
      // zone.
      isFollowed = NgZone.isInAngularZone();
      return files[language];
    };
    TestBed.configureTestingModule({
      providers: [
        provideChecks(),
        provideTranslateService({
          loader: { provide: TranslateLoader, useValue: { getTranslation } },
        }),
      ],
    });
    translate = TestBed.inject(TranslateService);
    service = TestBed.inject(ConfigTranslationService);
    // The configuration is static and outlives the test bed, so the texts of one test would
    // otherwise remain for the next.
    StaticConfig.config = StaticConfig.getBaseEmpty();
  });

  // The language must have been asked for first: a plain subject keeps nothing for those who
  // subscribe later.
  const arrive = (language: string, texts: Record<string, string>) => {
    files[language].next(texts);
    files[language].complete();
  };

  it.each(['before', 'after'])('stand over those of a language file that came %s them', (order) => {
    translate.use('en');
    if (order === 'before') {
      arrive('en', { yes: 'Yes', title: 'Player' });
    }
    service.setTranslations({ en: { title: 'Project' } });
    if (order === 'after') {
      expect(translate.instant('title')).toBe('Project');
      arrive('en', { yes: 'Yes', title: 'Player' });
    }
    expect(translate.instant(['yes', 'title'])).toEqual({ yes: 'Yes', title: 'Project' });
  });

  it.each(['is chosen', 'was fetched behind the first page'])(
    'leave the player its own ones in a language that %s',
    (reason) => {
      service.setTranslations({ fr: { title: 'Projet' } });
      // French is neither current nor fallback here, so its file stays unfetched until it is
      // chosen or fetched in the background.
      expect(files['fr'].observed).toBe(false);
      if (reason === 'is chosen') {
        translate.use('fr');
      } else {
        service.fetchOtherLanguages();
        expect(isFollowed).toBe(true);
      }
      arrive('fr', { yes: 'Oui' });
      translate.use('fr');
      expect(translate.instant(['yes', 'title'])).toEqual({ yes: 'Oui', title: 'Projet' });
    },
  );

  it('replace those of the project before in the configuration state', () => {
    service.setTranslations({ en: { title: 'First' }, fr: {} });
    service.setTranslations({ en: { title: 'Second' } });
    // French is gone as well, since the whole map is replaced and not merged.
    expect(StaticConfig.translations).toEqual({ en: { title: 'Second' } });
    service.setTranslations([]);
    expect(StaticConfig.translations).toEqual({});
  });
});
