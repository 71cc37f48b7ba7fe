import { inject, Injectable } from '@angular/core';
import { tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import { EditedSettingsService } from '#lib/config-forms/designer/workspace/settings/edited-settings.service';
import { mergeChanges } from '#lib/config-management/online/editing/merge-changes';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Flow } from '#lib/documents/config-document';
import { toDisplayedFlow, toFlow } from './displayed-flow';
import type { DisplayedFlow } from './displayed-flow';

/** The page flows as the designer changes them by their variables, until he saves them or takes them back. */
@Injectable({ providedIn: 'root' })
export class EditedFlowsService {
  private readonly settings = inject(EditedSettingsService);
  private displayed?: EditedPart;
  /** What they were made from. */
  private opened: Flow[] = [];
  private version?: object | null;
  private source?: object | null;

  /** Another load of the configuration drops the changes, and another change of the settings does not. */
  get part(): EditedPart {
    const { configVersion, globalConfigEdited } = StaticConfig.config;
    const isOutdated = this.source !== globalConfigEdited && !this.displayed?.changeCount;
    if (!this.displayed || this.version !== configVersion || isOutdated) {
      // The settings themselves are edited in place.
      this.opened = structuredClone(this.stored);
      this.displayed = new EditedPart({ displayedflows: this.opened.map(toDisplayedFlow) });
      this.version = configVersion;
      this.source = globalConfigEdited;
    }
    return this.displayed;
  }

  get displayedflows(): readonly DisplayedFlow[] {
    return this.part.readList('displayedflows') as DisplayedFlow[];
  }

  /** Also asked while nothing is loaded. */
  get hasChanges(): boolean {
    return (
      !!this.displayed &&
      this.version === StaticConfig.config.configVersion &&
      this.displayed.changeCount > 0
    );
  }

  /** The flows of the settings as they are by now, with the changes. */
  get flows(): Flow[] {
    const changed = this.displayedflows.map((flow, index) =>
      this.part.part(flow).changeCount > 0 ? toFlow(flow) : this.opened[index],
    );
    const merged = mergeChanges(this.stored, this.opened, changed);
    return merged.map((flow) => toFlow(toDisplayedFlow(flow)));
  }

  /** Takes over what was changed in the settings themselves. */
  refresh(): void {
    if (!this.hasChanges) {
      this.takeBack();
    }
  }

  takeBack(): void {
    this.displayed = undefined;
  }

  /** Saves all settings. What is refused stays here, as it was typed. */
  save(): Observable<boolean> {
    const { transitionManager } = StaticConfig.globalConfigEdited;
    const before = transitionManager.flows;
    transitionManager.flows = this.flows;
    return this.settings.save().pipe(
      tap((isSaved) => {
        if (isSaved) {
          this.takeBack();
        } else {
          transitionManager.flows = before;
        }
      }),
    );
  }

  private get stored(): Flow[] {
    return StaticConfig.globalConfigEdited.transitionManager.flows;
  }
}
