import { Injectable, inject } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigVersion, TestsDocument } from '#lib/documents/config-document';
import { RecordedParts } from './recorded-parts';

/** Knows whether the automatic tests, which are edited in place, differ from what was saved of them. */
@Injectable({ providedIn: 'root' })
export class EditedTestsService {
  private readonly recordedParts = inject(RecordedParts);

  get isUnsaved(): boolean {
    const { recordedParts } = this;
    const tests = StaticConfig.config.configVersion?.configRaw.tests;
    // A project without tests gets an empty document as soon as somebody looks at them.
    const isUntouched = !!tests && isEmpty(tests) && !recordedParts.isEdited('tests', null);
    return !!tests && !isUntouched && recordedParts.isEdited('tests', tests);
  }

  /** Drops what was not saved. */
  takeBack(): void {
    const { configRaw } = StaticConfig.config.configVersion as ConfigVersion;
    configRaw.tests = this.recordedParts.of(configRaw).tests;
  }
}

function isEmpty({ scenarios, tag, coreCommitId }: TestsDocument): boolean {
  return scenarios.length === 0 && !tag && !coreCommitId;
}
