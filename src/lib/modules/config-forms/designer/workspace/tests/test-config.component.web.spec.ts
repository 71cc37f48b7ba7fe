/*
 * Drives the real component in a browser DOM: each test presses buttons by their text and fills
 * fields by their label, then compares the rendered page with the tests part of the static
 * configuration. Saved work is read back as pending commits through the designer that
 * startDesigner returns. The module variables are filled again before each test, and the host
 * element and the commits are cleared after it, so that no test sees the work of another.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import type { ComponentFixture } from '@angular/core/testing';
import { UnsavedChangesService } from '#lib/config-forms/designer/form/unsaved-changes.service';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import { PendingEditsService } from '#lib/config-management/online/pending-edits.service';
import { forgetCommits, startDesigner } from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type {
  ConfigVersion,
  ProjectConfiguration,
  TestsDocument,
} from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../../../platform/testing/test-platform';
import { TestConfigComponent } from './test-config.component';

useTestPlatform();

let designer: Witness;
let screen: ComponentFixture<TestConfigComponent>;
let element: HTMLElement;

beforeEach(() => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  designer = startDesigner();
  screen = TestBed.createComponent(TestConfigComponent);
  element = screen.nativeElement as HTMLElement;
  // Fields are looked up through document and must take the focus, and both work only for elements
  // that are attached to the page.
  document.body.append(element);
  screen.detectChanges();
});
afterEach(async () => {
  element.remove();
  await forgetCommits(designer.pending);
});

/**
 * Reads the configuration anew at each call, because a test may replace or drop the object in the
 * meantime.
 */
const tests = () => StaticConfig.getWholeConfig().tests as TestsDocument;
const steps = () => tests().scenarios.flatMap((scenario) => scenario.steps);

function press(text: string): void {
  // Takes the first button in page order that contains the text, so a text that several buttons
  // share reaches the topmost one.
  const button = [...element.querySelectorAll('button')].find((each) =>
    each.textContent.includes(text),
  );
  expect(button, text).toBeDefined();
  button?.click();
  refresh();
}

function type(label: string, value: string): HTMLInputElement {
  // Labels must match in full, unlike buttons, and lead to their field through the id in htmlFor.
  const field = [...element.querySelectorAll('label')].find(
    (each) => each.textContent.trim() === label,
  );
  const input = document.getElementById(field?.htmlFor ?? '') as HTMLInputElement;
  input.focus();
  input.value = value;
  // A value set by script raises no events, so both are sent by hand: input as for each keystroke,
  // change as for the end of typing.
  input.dispatchEvent(new Event('input'));
  input.dispatchEvent(new Event('change'));
  refresh();
  return input;
}

function refresh(): void {
  // Tests also change the configuration directly, which marks no view as dirty. Marking comes
  // first so that the following pass checks this view.
  screen.changeDetectorRef.markForCheck();
  screen.detectChanges();
  TestBed.tick();
}

it('moves a scenario while its order is typed, and leaves the focus there', () => {
  // Only the number of entries counts here: each press adds one scenario, and the numbers
  // themselves are not used.
  ['2', '9', '10'].forEach(() => press('Ajouter un scenario'));
  tests().scenarios.forEach((scenario, index) => (scenario.name = `s${index}`));
  refresh();
  press('s0');
  // An order beyond the end puts the scenario last: with three of them, 10 moves s0 behind s1 and
  // s2.
  const input = type('Ordre', '10');
  expect(tests().scenarios.map(({ name }) => name)).toEqual(['s1', 's2', 's0']);
  // Holds only if the field's element was moved along with its scenario. A newly rendered one
  // would not have the focus.
  expect(document.activeElement).toBe(input);
});

it('edits steps in place, and remembers the project only where SQL runs', () => {
  press('Ajouter un scenario');
  press('Sans nom');
  press('Ajouter étape');
  press('A COMPLETER');
  type('Type', 'sql');
  type('password', 'secret');
  press('Dupliquer cette étape');
  // After duplicating, the open form still edits the first step, so the copy behind it stays an
  // sql step with its projectCode.
  type('Type', 'check');
  expect(steps()).toMatchObject([
    { type: 'check', password: 'secret', targetSelectorIndex: 0 },
    { type: 'sql', password: 'secret', projectCode: '1234' },
  ]);
  // toMatchObject ignores additional properties, so the absence needs a check of its own.
  expect(steps()[0]).not.toHaveProperty('projectCode');
});

it('forgets what was abandoned, which the next migration would store', () => {
  press('Ajouter un scenario');
  press('Enregistrer');
  press('Ajouter un scenario');
  const unsaved = TestBed.inject(UnsavedChangesService);
  expect(unsaved.names).toEqual(['tests']);
  unsaved.drop().subscribe();
  // Of two scenarios only the saved one is left. The check directly follows subscribe(), so drop()
  // has to finish synchronously here.
  expect([unsaved.names, tests().scenarios.length]).toEqual([[], 1]);
  press('Ajouter un scenario');
  press('Annuler');
  expect(element.querySelectorAll('app-scenario-cmp')).toHaveLength(1);
});

it('goes on editing what it has saved', async () => {
  press('Ajouter un scenario');
  press('Enregistrer');
  press('Ajouter un scenario');
  expect(tests().scenarios).toHaveLength(2);
  // The commit is stored asynchronously. Until it exists, reading its message throws and waitFor
  // tries again.
  await vi.waitFor(async () => {
    const [commit] = await designer.pending.getCommits('1234', 'dev');
    expect(commit.message).toBe('Update tests');
    // One scenario against two in the editor shows that the commit does not grow with later edits.
    expect(commit.impactedConfig.tests?.scenarios).toHaveLength(1);
  });
});

it('a project that had no tests has none again once their commit was dropped', async () => {
  const edits = TestBed.inject(PendingEditsService);
  const { configVersion } = StaticConfig.config;
  const configRaw: Partial<ProjectConfiguration> = StaticConfig.getWholeConfig();
  // The Partial type above is what lets TypeScript accept this delete.
  delete configRaw.tests;
  const version = { ...configVersion, configRaw } as ConfigVersion;
  StaticConfig.config.configVersion = version;
  await firstValueFrom(TestBed.inject(ConfigAccessorService).applyNotPushedCommits(version));
  StaticConfig.configLoading.next('fullLoaded');
  const unsaved = TestBed.inject(UnsavedChangesService);
  refresh();
  expect(unsaved.names).toEqual([]);
  press('Ajouter un scenario');
  expect(unsaved.names).toEqual(['tests']);
  press('Enregistrer');
  await vi.waitFor(async () => {
    // Destructuring an empty list throws, so the drop is only reached once the save has produced
    // its commit.
    const [{ id }] = await designer.pending.getCommits('1234', 'dev');
    await edits.drop(getEditedBranch(), id);
  });
  refresh();
  expect([unsaved.names, tests().scenarios]).toEqual([[], []]);
  expect(element.querySelector('app-scenario-cmp')).toBeNull();
});
