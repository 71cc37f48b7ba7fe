/*
 * Shows the workspace beside the simulator and, while it is constructed, gives other services the
 * dialogs and functions that they call back later. Two subscriptions then last as long as the
 * component: one rereads the open pieces after the configuration was replaced, the other keeps
 * track of whether closing the window needs a question. Errors that reach the window become
 * notices.
 */
import {
  ChangeDetectionStrategy,
  Component,
  NgZone,
  ViewEncapsulation,
  inject,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { auditTime, map } from 'rxjs';
import { BranchPushService } from '#lib/config-management/online/branch-push.service';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { EditedConfigurationService } from '#lib/config-management/online/edited-configuration.service';
import { GitConsistencyService } from '#lib/config-management/online/git-consistency.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { ConfigReloadService } from '#lib/config-management/loading/config-reload.service';
import { SavedVersionReloadService } from '#lib/config-management/online/saved-version-reload.service';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ClosingQuestion } from '#lib/shared/utils/closing-question';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { DialogChangesComponent } from './dialogs/dialog-changes.component';
import { DialogConfirmComponent } from './dialogs/dialog-confirm.component';
import { DialogSignInComponent } from './dialogs/dialog-sign-in.component';
import { OpenPiecesService } from './form/open-pieces.service';
import { UnsavedChangesService } from './form/unsaved-changes.service';
import { SimulatorComponent } from './simulator/simulator.component';
import { MigrationTrialService } from './workspace/settings/database/migration-trial.service';
import { OnlineConfigFormComponent } from './workspace/online-config-form.component';

/** Until something typed counts as unsaved for the browser, in milliseconds. */
const LOOK_AFTER = 200;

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
    '(window:error)': 'showFailure($event)',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DesignerComponent {
  private readonly notices = inject(NoticesService);
  private readonly unsavedChanges = inject(UnsavedChangesService);
  private readonly openPieces = inject(OpenPiecesService);
  private readonly parameters = inject(ConfigParametersService);

  /**
   * The constructor is an injection context, which inject and takeUntilDestroyed without an
   * argument both need. Moved to a later hook, these calls would throw.
   */
  constructor() {
    NsDependencies.dialogConfirmComponent = DialogConfirmComponent;
    // Here and in the next line, drop runs when the hook is called, not while the component is
    // made.
    inject(SavedVersionReloadService).mayReload = () => this.unsavedChanges.drop();
    inject(ConfigReloadService).mayLeave = () => this.unsavedChanges.drop();
    const overlays = inject(OverlayService);
    // The dialog closes with true after a sign-in. Boolean turns another ending, such as
    // undefined, into false, so the service gets a plain yes or no.
    inject(ConnectionService).askToSignIn = (userName) =>
      overlays
        .open<string, boolean>(DialogSignInComponent, {
          data: userName,
          label: 'Connexion',
          width: '348px',
        })
        .closed.pipe(map(Boolean));
    this.notices.changesDialog = DialogChangesComponent;
    // Kept in a constant, because inject could no longer be called by the time findDatabaseFaults
    // runs.
    const trial = inject(MigrationTrialService);
    inject(BranchPushService).findDatabaseFaults = (schema) => trial.findFaults(schema);
    // Injected only so that the service is created; its result is not kept.
    inject(GitConsistencyService);
    // The id belongs to the element that has the focus at the time of the replacement. It is
    // undefined when there is none, and the reread takes place all the same.
    inject(EditedConfigurationService)
      .replaced.pipe(takeUntilDestroyed())
      .subscribe(() =>
        this.openPieces.reread(StaticOnlineConfig.focusedElement?.value.raw?.object.id),
      );
    const closingQuestion = new ClosingQuestion();
    // NgZone emits onStable outside of the zone, so the timer of auditTime does not set off
    // another round of change detection, which would emit again and so on without end. Of many
    // emissions within 200 ms one comes through, and the names are counted at that moment.
    inject(NgZone)
      .onStable.pipe(auditTime(LOOK_AFTER), takeUntilDestroyed())
      .subscribe(() => (closingQuestion.isNeeded = this.unsavedChanges.names.length > 0));
  }

  /** The application brings a main part of its own, unless tests run in its place. */
  protected get isAlone(): boolean {
    // If so, the workspace takes the role "main". Otherwise it is a "region", as a page should
    // have only one main part.
    return StaticConfig.configLoading.value === 'no' || this.parameters.isGenymotion();
  }

  /** A wrong expression ends in the console of its users. Here somebody can mend it. */
  protected showFailure({ error }: ErrorEvent): void {
    // A script can throw any value, so the event may carry a string or nothing. Only a real Error
    // has a message to show here.
    if (error instanceof Error) {
      this.notices.show(`L'application a échoué : ${error.message}`);
    }
  }
}
