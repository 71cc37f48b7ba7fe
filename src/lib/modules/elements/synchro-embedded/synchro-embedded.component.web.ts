/*
 * Gives the shared behaviour its browser template and styles. The class adds nothing of its own,
 * so state and event handling are changed in the base class.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SynchroEmbeddedCommonComponent } from './synchro-embedded.component.common';

@Component({
  selector: 'app-synchro-embedded-cmp',
  imports: [TranslatePipe],
  templateUrl: './synchro-embedded.component.web.html',
  styleUrl: './synchro-embedded.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SynchroEmbeddedComponent extends SynchroEmbeddedCommonComponent {}
