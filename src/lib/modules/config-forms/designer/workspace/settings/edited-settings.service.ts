import { Injectable, inject } from '@angular/core';
import { defaultIfEmpty, finalize, from, map, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { setOwnFree } from '#lib/config-forms/designer/form/follow-origin';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { findMadeTables } from '#lib/config-management/online/editing/column-changes';
import { mergeChanges } from '#lib/config-management/online/editing/merge-changes';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { whileOpen } from '#lib/config-management/online/while-open';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { findFailingLinks } from '#lib/config-forms/designer/workspace/flows/failing-links';
import { findTableUses, listUses } from '#lib/config-management/online/tree/find-uses';
import { warnOfKeylessTables } from '#lib/config-management/online/tree/keyless-tables';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { describeChangedColumns } from './database/column-question';
import { MigrationTrialService } from './database/migration-trial.service';

type StoredSettings = ProjectConfiguration['globalConfig'];

/** What came of trying the settings out. */
interface Trial {
  refusal?: string;
  warnings: string[];
}

const READING_TIME = 15_000;

/** The settings of the project as the designer edits them, until he saves them or takes them back. */
@Injectable({ providedIn: 'root' })
export class EditedSettingsService {
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  private readonly trial = inject(MigrationTrialService);
  /** The database is being tried out. */
  isSaving = false;
  private edited?: EditedPart;
  /** Another edit was stored meanwhile, and the settings were made anew with what is typed in them. */
  private hasEarlierChanges = false;

  get part(): EditedPart {
    const { globalConfigEdited } = StaticConfig;
    if (this.edited?.values !== globalConfigEdited) {
      this.edited = new EditedPart(globalConfigEdited);
      this.hasEarlierChanges =
        withoutNewIds(this.stored) !== withoutNewIds(decodeStored().getAttributes());
    }
    return this.edited as EditedPart;
  }

  get changeCount(): number {
    return this.part.changeCount + Number(this.hasEarlierChanges);
  }

  /** Also asked while nothing is loaded. */
  get hasChanges(): boolean {
    return !!this.edited && !!StaticConfig.config.globalConfigEdited && this.changeCount > 0;
  }

  get stored(): StoredPiece {
    return (this.part.values as ProjectGlobalConfig).getAttributes();
  }

  /**
   * Emits whether the settings are stored. Those with which the project, or its database on a new device,
   * would not open are refused, and stay as they were typed.
   */
  save(): Observable<boolean> {
    this.part.allParts.forEach(setOwnFree);
    const settings = structuredClone(this.stored) as object as StoredSettings;
    // Trying them out and showing them adds the tables that the migrations make.
    const typed = withoutNewIds(this.stored);
    const isSameDatabase = hasMigrationsOf(settings);
    const hasSameFlows = flowsOf(settings) === flowsOf(StaticConfig.globalConfigRaw);
    const { globalConfigRaw } = StaticConfig;
    this.isSaving = true;
    this.notices.clear();
    return from(this.tryOut(settings)).pipe(
      whileOpen(this.notices, "La config globale n'est pas enregistrée"),
      switchMap((trial) =>
        this.agreeOnColumns(settings, trial).pipe(map((isAgreed) => ({ ...trial, isAgreed }))),
      ),
      map(({ refusal, warnings, isAgreed }) => {
        // Others may have been stored while these were tried out.
        const merged = mergeChanges(StaticConfig.globalConfigRaw, globalConfigRaw, settings);
        const isSaved = isAgreed && this.record(merged, typed);
        if (isSaved && !isSameDatabase) {
          warnings.push(
            ...adviseOnDatabase(),
            ...warnOfLostTables(globalConfigRaw),
            ...warnOfKeylessTables(globalConfigRaw, StaticConfig.globalConfigRaw),
          );
        }
        if (isSaved && !hasSameFlows) {
          warnings.push(
            'Le simulateur suivra ces flux quand vous relancerez le projet, dans « Connexion ».',
          );
        }
        const notices = refusal ? [refusal] : isSaved ? warnings : [];
        if (notices.length > 0) {
          this.notices.show(notices.join('\n'), READING_TIME);
        }
        return isSaved;
      }),
      defaultIfEmpty(false),
      finalize(() => (this.isSaving = false)),
    );
  }

  takeBack(): void {
    this.edited = undefined;
    StaticConfig.config.globalConfigEdited = decodeStored();
  }

  /** Emits whether the settings may be stored, with all that becomes of columns in use. */
  private agreeOnColumns(settings: StoredSettings, { refusal }: Trial): Observable<boolean> {
    const question = refusal
      ? undefined
      : describeChangedColumns(StaticConfig.getWholeConfig(), settings);
    return question ? this.notices.ask(question) : of(!refusal);
  }

  private record(newGlobalConfig: StoredSettings, typed: string): boolean {
    const { values } = this.part;
    const isSaved = this.manager.saveConfigRaw({ type: 'globalConfig', newGlobalConfig });
    // Where the save brought more than was typed, they have been made anew.
    if (isSaved && values === StaticConfig.globalConfigEdited) {
      this.edited = new EditedPart(values);
      // The designer may have gone on typing while the database was tried out.
      this.hasEarlierChanges = withoutNewIds(this.stored) !== typed;
    }
    return isSaved;
  }

  /** What is stored with a fault already can be saved with it. */
  private async tryOut(settings: StoredSettings): Promise<Trial> {
    const warnings = findFailingLinks(settings.object.transitionManager?.object.flows ?? []);
    try {
      const faults = await this.trial.findFaults(settings.object.databaseManager?.object ?? {});
      if (faults.length === 0) {
        return { warnings };
      }
      const { databaseManager } = StaticConfig.globalConfigRaw.object;
      const known = await this.trial.findFaults(databaseManager?.object ?? {});
      const added = faults.find((fault) => !known.includes(fault));
      return added
        ? { refusal: `Rien n'est enregistré : une migration échoue. ${added}`, warnings }
        : {
            warnings: [`Une migration échoue sur tout nouvel appareil. ${faults[0]}`, ...warnings],
          };
    } catch (failure) {
      const { message } = failure as Error;
      return { warnings: [`Les migrations n'ont pas pu être essayées : ${message}`, ...warnings] };
    }
  }
}

function decodeStored(): ProjectGlobalConfig {
  return StaticDecoder.configDecodeRec(structuredClone(StaticConfig.globalConfigRaw), false);
}

/** Whether the settings that are stored now make the same database. */
function hasMigrationsOf(settings: StoredSettings): boolean {
  const [stored, edited] = [StaticConfig.globalConfigRaw, settings].map(({ object }) =>
    JSON.stringify(object.databaseManager?.object.migrations ?? {}),
  );
  return stored === edited;
}

function flowsOf({ object }: StoredSettings): string {
  return JSON.stringify(object.transitionManager?.object.flows ?? []);
}

/** Names what goes on reading tables that no migration makes any more. */
function warnOfLostTables(before: StoredSettings): string[] {
  const left = new Set(findMadeTables(StaticConfig.globalConfigRaw));
  return findMadeTables(before)
    .filter((table) => !left.has(table))
    .map((table) => ({ table, uses: findTableUses(StaticConfig.getWholeConfig(), table) }))
    .filter(({ uses }) => uses.length > 0)
    .map(
      ({ table, uses }) =>
        `Plus aucune migration ne crée la table « ${table} », dont se servent : ${listUses(uses)}`,
    );
}

/** What a new database still needs before pages can read it. */
function adviseOnDatabase(): string[] {
  const isOpened = JSON.stringify(StaticConfig.getWholeConfig()).includes('"ManageDatabase"');
  return [
    'Le simulateur aura cette base de données quand vous relancerez le projet, dans « Connexion ».',
    ...(isOpened
      ? []
      : ["Aucune action ne l'ouvre encore : ajoutez « ManageDatabase » dans « Actions »."]),
  ];
}

/** The settings as text. Actions that are stored without an id have another one each time they are decoded. */
function withoutNewIds(settings: StoredPiece): string {
  const { actionList, ...others } = settings.object;
  const actions = JSON.stringify(actionList, (name, value: unknown) =>
    name === 'id' ? undefined : value,
  );
  return JSON.stringify(others) + actions;
}
