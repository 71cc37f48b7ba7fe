/*
 * Gathers the names of unsaved work from the open pieces, translations, settings, flows and tests,
 * and discards that work once the user agrees. drop puts the names into its question and, after a
 * yes, has each of those services take its own changes back. No state is kept here: each read of
 * names asks the services anew.
 */
import { Injectable, inject } from '@angular/core';
import { filter, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { EditedTestsService } from '#lib/config-management/online/edited-tests.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { TypedTranslationsService } from '#lib/config-forms/designer/workspace/translations/typed-translations.service';
import { EditedSettingsService } from '#lib/config-forms/designer/workspace/settings/edited-settings.service';
import { EditedFlowsService } from '#lib/config-forms/designer/workspace/flows/edited-flows.service';
import { OpenPiecesService } from './open-pieces.service';

/** Stands between what was typed and a load that would lose it. */
@Injectable({ providedIn: 'root' })
export class UnsavedChangesService {
  private readonly openPieces = inject(OpenPiecesService);
  private readonly translations = inject(TypedTranslationsService);
  private readonly tests = inject(EditedTestsService);
  private readonly settings = inject(EditedSettingsService);
  private readonly flows = inject(EditedFlowsService);
  private readonly notices = inject(NoticesService);

  /** What would be lost, as the designer knows it. */
  get names(): string[] {
    // A locale counts as soon as it has a table, whatever the table holds: one under 'fr' gives «
    // traductions fr ».
    const languages = [...this.translations.tables.keys()];
    return [
      ...this.openPieces.changed.map(({ id }) => id),
      ...languages.map((locale) => `traductions ${locale}`),
      ...(this.settings.hasChanges ? ['config globale'] : []),
      ...(this.flows.hasChanges ? ['flux de la page'] : []),
      ...(this.tests.isUnsaved ? ['tests'] : []),
    ];
  }

  /** Emits once nothing is left to lose, and ends without when the designer would rather stay. */
  drop(): Observable<boolean> {
    // Read once, so that the question lists the same names that decide whether it is asked.
    const { names } = this;
    const question = {
      title: 'Modifications non enregistrées',
      message: `Ce que vous avez changé sans l'enregistrer serait perdu : ${names.join(', ')}.`,
      confirmButtonText: 'Abandonner ces modifications',
    };
    // With no names, true goes straight through and no question appears. A refusal is filtered
    // out, so the caller's next step does not run. The changes are taken back before the caller
    // receives its value.
    return (names.length > 0 ? this.notices.ask(question) : of(true)).pipe(
      filter(Boolean),
      tap(() => {
        this.openPieces.forgetAll();
        this.translations.forgetAll();
        // Asked again here, since the answer may come well after the names were read.
        if (this.settings.hasChanges) {
          this.settings.takeBack();
        }
        this.flows.takeBack();
        if (this.tests.isUnsaved) {
          this.tests.takeBack();
        }
      }),
    );
  }
}
