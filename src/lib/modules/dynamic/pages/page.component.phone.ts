import { Directive, inject } from '@angular/core';
import type { AfterViewInit } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { toCssImage } from '#lib/dynamic/pages/dynamic-page/css-image';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { PageCommonComponent } from './page.component.common';

/** A page on a phone, which draws its own background, up to the status bar where the project wants it. */
@Directive()
export abstract class PageComponent extends PageCommonComponent implements AfterViewInit {
  private readonly nsDependencies = inject(NsDependencies);

  protected get backgroundImage(): string {
    return toCssImage(this.backgroundImageUrl);
  }

  ngAfterViewInit(): void {
    if (StaticConfig.globalConfigDecoded.transparentStatusBar === true) {
      const page = this.element.firstElementChild;
      this.nsDependencies.setTransparentStatusBar((page as HTMLElement | null) ?? undefined);
    }
  }
}
