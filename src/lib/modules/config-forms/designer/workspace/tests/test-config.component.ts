/*
 * Edits the list of test scenarios in the open configuration, records it and starts test runs. All
 * edits go straight into `version.configRaw.tests`, which the `tests` getter creates when it is
 * lacking. `saveTests` records that document through the manager, whereas `launchTests` sends it
 * to the runner as it stands, whether or not it was saved.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ClipboardCopy } from '#lib/config-forms/designer/clipboard/clipboard-copy';
import { EditedTestsService } from '#lib/config-management/online/edited-tests.service';
import { NoticesService } from '#lib/config-management/online/notices.service';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { TestRunnerService } from '#lib/config-management/online/test-runner.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigVersion, TestScenario, TestsDocument } from '#lib/documents/config-document';
import type { TestRun } from '#lib/documents/server-messages';
import { OrderByPipe } from '#lib/shared/pipes/order-by.pipe';
import { Clone } from '#lib/shared/utils/clone';
import { ScenarioComponent } from './scenario.component';
import { LocalRunsComponent } from './local-runs.component';

/** Edits the automatic tests of the project's phone application, and launches them. */
@Component({
  selector: 'app-test-config-cmp',
  imports: [LocalRunsComponent, OrderByPipe, ScenarioComponent],
  templateUrl: './test-config.component.html',
  styleUrl: './test-config.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TestConfigComponent {
  protected run?: TestRun;
  protected isLaunching = false;
  protected readonly edited = inject(EditedTestsService);

  private readonly manager = inject(OnlineConfigManagerService);
  private readonly runner = inject(TestRunnerService);
  private readonly notices = inject(NoticesService);

  /** An edit that is dropped may leave a project without tests again. */
  protected get tests(): TestsDocument {
    // The empty document is assigned and not merely returned. Otherwise `addScenario` would push
    // into an object that the next read no longer finds.
    return (this.version.configRaw.tests ??= { scenarios: [], tag: '', coreCommitId: '' });
  }

  protected addScenario(): void {
    // The length is read before the push, so the order is the number of scenarios so far: the
    // third one gets 2.
    const { scenarios } = this.tests;
    scenarios.push({
      name: '',
      comment: '',
      order: scenarios.length,
      steps: [],
      connectionType: 'noReset',
      enabled: true,
    });
  }

  protected deleteScenario(deleted: TestScenario): void {
    // Removes by identity, so a duplicate with the same contents stays.
    this.tests.scenarios = this.tests.scenarios.filter((scenario) => scenario !== deleted);
  }

  protected duplicateScenario(scenario: TestScenario): void {
    // A deep copy, so that the steps of the two scenarios can be edited apart.
    this.tests.scenarios.push(Clone.deepCloneNoFunctions(scenario));
  }

  protected saveTests(): void {
    // Held in a constant because the getter reads `configRaw` anew, and after the save that may
    // hold the recorded copy.
    const { tests } = this;
    if (this.manager.saveConfigRaw({ type: 'tests', newTests: tests })) {
      // The configuration goes on with what is being edited, not with the copy that was recorded.
      this.version.configRaw.tests = tests;
    }
  }

  protected testsToClipboard(): void {
    // Copies the scenarios alone, without the tag and the commit.
    ClipboardCopy.copy(JSON.stringify({ scenarios: this.tests.scenarios }));
  }

  protected launchTests(): void {
    this.isLaunching = true;
    // `next` keeps the latest state of the run, each one replacing the one before. A stream that
    // fails does not complete, so both endings have to clear `isLaunching`.
    this.runner.launch(this.tests).subscribe({
      next: (run) => (this.run = run),
      error: (failure: Error) => {
        this.isLaunching = false;
        this.notices.show("Les tests n'ont pas pu être lancés");
        // Thrown again after the notice, so that the failure also reaches the global error
        // handling.
        throw failure;
      },
      complete: () => (this.isLaunching = false),
    });
  }

  private get version(): ConfigVersion {
    // Looked up at each access, so the component follows when another version is opened.
    return StaticConfig.config.configVersion as ConfigVersion;
  }
}
