import { inject, Injectable } from '@angular/core';
import { defer, firstValueFrom } from 'rxjs';
import { createImpactedElements } from '#lib/config-management/online/editing/impacted-elements';
import type { ImpactedElements } from '#lib/config-management/online/editing/impacted-elements';
import type { Migration } from '#lib/config-management/online/editing/migrations/change-pieces';
import { MIGRATIONS } from '#lib/config-management/online/editing/migrations/migrations';
import { runMigration } from '#lib/config-management/online/editing/migrations/run-migration';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { ConfigVersion, ProjectConfiguration } from '#lib/documents/config-document';
import { NoticesService } from './notices.service';
import { OnlineConfigManagerService } from './online-config-manager.service';
import { OlderAssetsService } from './older-assets.service';
import { OlderStylesService } from './older-styles.service';
import { whileOpen } from './while-open';

const PAGES_PER_EDIT = 10;

/** The result is saved, or kept for the next migration to save it too, or nothing has changed. */
export type MigrationOutcome = 'saved' | 'kept' | 'refused';

/** A change of older configurations into the form of today. */
interface MigrationEntry {
  /** What the designer reads. */
  name: string;
  /** Ends with the change of a configuration, for those that have to ask the servers first. */
  prepare?: () => Promise<Migration>;
  /** Saves the result in several edits, one after the other. */
  splitImpact?: (impact: ImpactedElements) => ImpactedElements[];
}

/** Brings older configurations up to date, when the designer asks for it. */
@Injectable({ providedIn: 'root' })
export class ConfigMigrationService {
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly olderStyles = inject(OlderStylesService);
  private readonly olderAssets = inject(OlderAssetsService);
  private readonly notices = inject(NoticesService);

  /** By the key that the designer chooses. */
  readonly migrations: Readonly<Record<string, MigrationEntry>> = {
    fix1: { name: 'Fix id duplications' },
    fix2: { name: 'Fix no InheritData' },
    fix3: { name: 'Fix origin inconsistencies' },
    mig1: { name: 'Rename parent to origin' },
    mig2: { name: 'Update StorageField to ConfigPiece' },
    mig3: {
      name: 'Update dropDownn: create DDStaticOption and DDDatabaseConfig as ConfigPiece',
    },
    mig4: { name: 'Update Filter to ConfigPiece' },
    mig5: { name: 'Update Sort to ConfigPiece' },
    mig6: { name: 'Update ExecutionCondition: to ConfigPiece' },
    mig7: { name: 'Use ActionList in DialogChoice and TakeVideo' },
    mig8: { name: 'Remove disabled SyncTables' },
    mig9: { name: 'Merge backButton in page' },
    mig10: { name: 'Fix empty backButtonBehavior' },
    mig11: { name: 'Switch to new system without getAttributes' },
    mig12: { name: 'Simplify evalText' },
    mig13: { name: 'New way to store css', prepare: () => this.olderStyles.prepareMigration() },
    mig14: { name: 'Move apiBakUrl from project/tag to config (manually)' },
    mig15: {
      name: 'Change assets format and bucket',
      prepare: () => this.olderAssets.prepareMigration(),
      splitImpact: splitByPages,
    },
  };

  /** What was refused to be saved since the configuration was loaded. */
  private unsaved?: { version: ConfigVersion; before: ProjectConfiguration; keys: string[] };

  /** Ends with what became of the result, or fails with what stopped it; the configuration is then as before. */
  async migrate(key: string): Promise<MigrationOutcome> {
    if (!Object.hasOwn(this.migrations, key)) {
      console.log(`unknow migration ${key}`);
      return 'refused';
    }
    const { name, prepare, splitImpact } = this.migrations[key];
    console.log(`Execute migration ${name}`);
    const prepared = defer(async () => MIGRATIONS[key] ?? prepare?.()).pipe(
      whileOpen(this.notices, `${key} n'est pas enregistrée`),
    );
    const migrate = await firstValueFrom(prepared, { defaultValue: null });
    if (!migrate) {
      return 'refused';
    }
    // Nothing that was edited while the servers were asked may get lost.
    const configuration = runMigration(StaticConfig.getWholeConfig(), migrate);
    return this.save(key, configuration, splitImpact);
  }

  private save(
    key: string,
    migratedConfig: ProjectConfiguration,
    splitImpact: MigrationEntry['splitImpact'] = (impact) => [impact],
  ): MigrationOutcome {
    const version = StaticConfig.config.configVersion as ConfigVersion;
    const { before, keys } =
      this.unsaved?.version === version
        ? this.unsaved
        : { before: StaticConfig.getWholeConfig(), keys: [] };
    const migrationKeys = [...keys, key];
    const areSaved = splitImpact(getMigrationImpact(before, migratedConfig)).map((impact) =>
      this.manager.saveConfigRaw({
        type: 'migration',
        newGlobalConfig: migratedConfig.globalConfig,
        migrationImpact: impact,
        migratedConfig,
        migrationKeys,
        olderConfig: before,
      }),
    );
    this.unsaved = undefined;
    if (!areSaved.includes(false)) {
      return 'saved';
    }
    if (StaticOnlineConfig.currentGitCommit) {
      return 'refused';
    }
    // Another fault may be left, which the next migration mends and saves together with this one.
    this.unsaved = { version, before, keys: migrationKeys };
    version.configRaw = migratedConfig;
    return 'kept';
  }
}

/** Which pages a migration changed. Everything else counts as changed. */
function getMigrationImpact(
  before: ProjectConfiguration,
  after: ProjectConfiguration,
): ImpactedElements {
  const older = new Map(before.pages.map((page) => [page.object.route, JSON.stringify(page)]));
  const changed = after.pages.filter(
    (page) => older.get(page.object.route) !== JSON.stringify(page),
  );
  return {
    routes: changed.map((page) => page.object.route),
    deletedRoutes: [],
    globalConfig: true,
    assets: true,
    translations: true,
    tests: true,
    css: true,
  };
}

/** The assets, then the changed pages, ten at a time. */
function splitByPages({ routes }: ImpactedElements): ImpactedElements[] {
  const blocks = Array.from({ length: Math.ceil(routes.length / PAGES_PER_EDIT) }, (_, index) => ({
    ...createImpactedElements(),
    routes: routes.slice(index * PAGES_PER_EDIT, (index + 1) * PAGES_PER_EDIT),
  }));
  return [{ ...createImpactedElements(), assets: true }, ...blocks];
}
