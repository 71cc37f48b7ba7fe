import { ChangeDetectionStrategy, Component, ViewEncapsulation, inject } from '@angular/core';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { ConfigParametersService } from '#lib/config-management/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { DialogConfirmComponent } from './dialogs/dialog-confirm.component';
import { UnsavedChangesService } from './form/unsaved-changes.service';
import { SimulatorComponent } from './simulator/simulator.component';
import { OnlineConfigFormComponent } from './workspace/online-config-form.component';

/** The designer's screen: the workspace on the left, and on the right the application that is made in it. */
@Component({
  selector: 'app-designer',
  imports: [OnlineConfigFormComponent, SimulatorComponent],
  template: `
    <app-online-config-form-cmp
      class="workspace"
      [attr.role]="isAlone ? 'main' : 'region'"
      aria-label="Espace de travail"
    />
    <app-simulator class="stage" role="complementary" aria-label="Simulator" />
  `,
  styleUrls: ['./designer.css', './workspace/cards.css'],
  // The styles name their own limits, which the parts of the designer share.
  encapsulation: ViewEncapsulation.None,
  host: {
    lang: 'fr',
    class: 'designer window',
    '(window:beforeunload)': 'warnOfLoss($event)',
    '(window:error)': 'tellFailure($event)',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DesignerComponent {
  private readonly notices = inject(NoticesService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  private readonly parameters = inject(ConfigParametersService);

  constructor() {
    NsDependencies.dialogConfirmComponent = DialogConfirmComponent;
  }

  /** The application brings a main part of its own, unless tests run in its place. */
  protected get isAlone(): boolean {
    return StaticConfig.configLoading.value === 'no' || this.parameters.isGenymotion();
  }

  protected warnOfLoss(event: Event): void {
    if (this.unsavedChanges.names.length > 0) {
      event.preventDefault();
    }
  }

  /** A wrong expression ends in the console of its users. Here somebody can mend it. */
  protected tellFailure({ error }: ErrorEvent): void {
    if (error instanceof Error) {
      this.notices.show(`L'application a échoué : ${error.message}`);
    }
  }
}
