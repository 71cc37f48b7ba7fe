import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ConfigMigrationsComponent } from './config-migrations.component';
import { GitComponent } from './git.component';
import { RedirectionComponent } from './redirection.component';
import { TagComponent } from './tag.component';
import { VersionComponent } from './version.component';

/** The versions of the project: who gets which, which were saved, and the branches on which they are made. */
@Component({
  selector: 'app-versions-tab',
  imports: [
    ConfigMigrationsComponent,
    GitComponent,
    RedirectionComponent,
    TagComponent,
    VersionComponent,
  ],
  template: `
    <div class="side-by-side">
      <app-redirection-cmp />
      <app-config-migrations-cmp />
    </div>
    <app-tag-cmp #tags />
    <app-version-cmp (tagChange)="tags.refresh()" />
    <app-git-cmp />
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class VersionsTabComponent {}
