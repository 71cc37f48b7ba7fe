import { Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { distinctUntilChanged, filter, map } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

/** A table that is being typed. */
export interface TypedTable {
  text: string;
  /** What it was made from. */
  base: Record<string, string>;
}

/** Keeps the tables that are being typed until they are saved, or another configuration is loaded. */
@Injectable({ providedIn: 'root' })
export class TypedTranslationsService {
  /** The language that was looked at last. */
  currentLocale = '';
  /** By locale. */
  readonly tables = new Map<string, TypedTable>();

  constructor() {
    StaticConfig.configLoading
      .pipe(
        filter((state) => state !== 'no' && state !== 'started'),
        map(() => StaticConfig.config.configVersion),
        distinctUntilChanged(),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.forgetAll());
  }

  forgetAll(): void {
    this.currentLocale = '';
    this.tables.clear();
  }
}
