import { Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { distinctUntilChanged, filter, map } from 'rxjs';
import { mergeChanges } from '#lib/config-management/online/editing/merge-changes';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ImpactedConfig, ProjectConfiguration } from '#lib/documents/config-document';

/** The parts that the designer's tabs change before anything is saved. */
const EDITED_IN_PLACE = ['tests', 'translations', 'css', 'assets'] as const;
type Texts = Partial<Record<(typeof EDITED_IN_PLACE)[number], string>>;

/** What was loaded or saved of the edited configuration, without what is only being typed. */
@Injectable({ providedIn: 'root' })
export class RecordedParts {
  private texts: Texts = {};

  constructor() {
    StaticConfig.configLoading
      .pipe(
        filter((state) => state !== 'no' && state !== 'started'),
        map(() => StaticConfig.config.configVersion),
        filter(Boolean),
        distinctUntilChanged(),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.noteAll(StaticConfig.getWholeConfig()));
  }

  /** Takes the parts of a configuration. An older one may lack some. */
  noteAll(configuration: ProjectConfiguration): void {
    for (const name of EDITED_IN_PLACE) {
      this.texts[name] = JSON.stringify(configuration[name]);
    }
  }

  /** Takes the parts that an edit changed. */
  note(parts: ImpactedConfig): void {
    for (const name of EDITED_IN_PLACE) {
      if (name in parts) {
        this.texts[name] = JSON.stringify(parts[name]);
      }
    }
  }

  /** Whether a part of the configuration differs from what was loaded or saved of it. */
  isEdited(name: keyof Texts, part: unknown): boolean {
    return name in this.texts && (this.texts[name] ?? 'null') !== JSON.stringify(part ?? null);
  }

  /** The configuration with its recorded parts. */
  of(configuration: ProjectConfiguration): ProjectConfiguration {
    const recorded = Object.entries(this.texts).map(([name, text]) => [
      name,
      text && JSON.parse(text),
    ]);
    return { ...configuration, ...Object.fromEntries(recorded) };
  }

  /** Another version of the configuration, with what is being typed. */
  keepTyped(configuration: ProjectConfiguration): ProjectConfiguration {
    const edited = StaticConfig.getWholeConfig();
    const recorded = this.of(edited);
    const parts = EDITED_IN_PLACE.filter((name) => this.isEdited(name, edited[name])).map(
      (name) => [name, mergeChanges<unknown>(configuration[name], recorded[name], edited[name])],
    );
    return { ...configuration, ...Object.fromEntries(parts) };
  }
}
