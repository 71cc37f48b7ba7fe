import { Injectable, inject } from '@angular/core';
import { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { DatabaseManager } from '#lib/config-management/global-pieces/database-manager';
import type { ProjectGlobalConfig } from '#lib/config-management/global-pieces/project-global-config';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';

/** The settings of the project as the designer edits them, until he saves them or takes them back. */
@Injectable({ providedIn: 'root' })
export class EditedSettingsService {
  private readonly manager = inject(OnlineConfigManagerService);
  private readonly notices = inject(NoticesService);
  private edited?: EditedPart;
  /** Another edit was stored meanwhile, and the settings were made anew with what is typed in them. */
  private hasEarlierChanges = false;

  get part(): EditedPart {
    const { globalConfigEdited } = StaticConfig;
    if (this.edited?.values !== globalConfigEdited) {
      this.edited = new EditedPart(globalConfigEdited);
      const { stored } = this;
      this.hasEarlierChanges =
        JSON.stringify(stored) !== JSON.stringify(decodeStored().getAttributes());
    }
    return this.edited as EditedPart;
  }

  get changeCount(): number {
    return this.part.changeCount + Number(this.hasEarlierChanges);
  }

  /** Also asked while nothing is loaded. */
  get hasChanges(): boolean {
    return (
      !!this.edited &&
      this.edited.values === StaticConfig.globalConfigEdited &&
      this.changeCount > 0
    );
  }

  get stored(): StoredPiece {
    return (this.part.values as ProjectGlobalConfig).getAttributes();
  }

  /** What would keep the project from opening is refused, and stays as it was typed. */
  save(): boolean {
    const newGlobalConfig = structuredClone(
      this.stored,
    ) as object as ProjectConfiguration['globalConfig'];
    const fault = findFault(newGlobalConfig);
    if (fault) {
      this.notices.show(fault);
      return false;
    }
    const isSaved = this.manager.saveConfigRaw({ type: 'globalConfig', newGlobalConfig });
    if (isSaved) {
      this.edited = new EditedPart(StaticConfig.globalConfigEdited);
      this.hasEarlierChanges = false;
    }
    return isSaved;
  }

  takeBack(): void {
    this.edited = undefined;
    StaticConfig.config.globalConfigEdited = decodeStored();
  }
}

function decodeStored(): ProjectGlobalConfig {
  return StaticDecoder.configDecodeRec(structuredClone(StaticConfig.globalConfigRaw), false);
}

/** Replays the migrations as the next load does. */
function findFault({ object }: ProjectConfiguration['globalConfig']): string | undefined {
  const { migrations, tables } = object.databaseManager?.object ?? {};
  try {
    new DatabaseManager(structuredClone({ migrations, tables }));
    return undefined;
  } catch (failure) {
    return `La base de données ne peut pas être construite : ${(failure as Error).message}`;
  }
}
