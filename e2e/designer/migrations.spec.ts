/*
 * Builds a project out of older forms of pages, styles and assets, runs the whole list of
 * migration steps on it in the designer, and pushes. The pushed configuration is read back from
 * the server to show that the older forms are gone, and the reloaded designer has to show the
 * texts and the picture. A second round of the same steps must leave the branch at the same
 * commit, which shows that the steps can be repeated.
 */
import { expect, test } from '@playwright/test';
import { cp, mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { page, piece, serveProject } from '../player/test-project.ts';
import type { Piece, TestProject } from '../player/test-project.ts';
import { launch, push, waitForProject } from './designer-page.ts';

/**
 * The order of this list is the order in which the steps run, with the three fixes last. There is
 * no mig14 among them.
 */
const migrations = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 15].map((each) => `mig${each}`);
const steps = [...migrations, 'fix1', 'fix2', 'fix3'];

/** Texts that only the older forms hold. */
const olderForms = /"keys"|isInheritable|"parent"|"backButton"|__img\/logo/;

/** A label of older times, whose expression came with its keys. */
function olderLabel(id: string, expression: string, object: object = {}): Piece {
  // The given object is spread last, so it can add to the id and the expression or replace them.
  return piece('Label', { id, evalText: { value: expression, keys: [] }, ...object });
}

/**
 * Two of the labels share the id "Label-twin", and the second text must still be on the page after
 * the migrations.
 */
const olderPages = [
  page(
    'home',
    [
      olderLabel('Label-origin', "'Rounds of old'", { isInheritable: true, inheritData: {} }),
      olderLabel('Label-target', "'Follows'", { inheritData: { parent: 'Label-origin' } }),
      olderLabel('Label-twin', "'First twin'"),
      olderLabel('Label-twin', "'Second twin'"),
      piece('Picture', { asset: '__img/logo.png__', type: 'asset', atPicture: 'logo' }),
      piece('ListBasic', {
        database: 'visit',
        filters: [{ key: 'state', value: 'todo' }],
        sort: [{ evalKey: "'planned'", order: 'ASC' }],
        elements: [piece('Label', { evalText: '__document__.work' })],
      }),
      piece('Form', {
        elements: [
          piece('DropdownQuestion', { fieldName: 'state', options: [{ display: 'A', value: 1 }] }),
        ],
      }),
    ],
    { backButton: { behavior: 'closeApp' } },
  ),
  page('other', [], { backButtonBehavior: '' }),
];
const olderStyles = [
  { className: 'title', webValue: '{color:red}', androidValue: '{}', iosValue: '{}' },
];

let project: TestProject;
test.use({ viewport: { width: 1440, height: 900 } });
test.slow();
test.beforeEach(async () => {
  project = await serveProject(olderPages, undefined, { configDisplay: true });
  await writeFile(join(project.folder, 'older-css.json'), JSON.stringify(olderStyles));
  // The older picture refers to img/logo.png, so a copy of an existing picture is put there to
  // give it something to load.
  await mkdir(join(project.folder, 'older-assets/img'), { recursive: true });
  const picture = join(project.folder, 'assets/round.png');
  await cp(picture, join(project.folder, 'older-assets/img/logo.png'));
});
test.afterEach(() => project.close());

// The fixture is renamed because page is already the imported function that builds pages.
test('an older configuration is brought up to date, once', async ({ page: designer }) => {
  const migrate = async () => {
    await designer.getByRole('tab', { name: 'Versions de config' }).click();
    // Each step has to report its end before the next is chosen, so two steps never overlap.
    for (const step of steps) {
      await designer.getByLabel('Migrations').selectOption(step);
      await designer.getByRole('button', { name: 'Lancer' }).click();
      await expect(designer.getByText(`${step} : terminé`)).toBeVisible();
    }
  };
  // Takes two requests: the first tells at which commit the branch dev stands, the second fetches
  // the configuration of that commit. The raw configuration becomes one text, so a single pattern
  // can search it at any depth.
  const readBranch = async () => {
    const configuration = `${project.peers}/config/maintenance01`;
    const information = await fetch(`${configuration}/get-config-info-config/dev`);
    const { configCommitId } = (await information.json()) as { configCommitId: string };
    const version = await fetch(`${configuration}/get-config-by-commit/${configCommitId}`);
    const { configRaw } = (await version.json()) as { configRaw: object };
    return { configCommitId, text: JSON.stringify(configRaw) };
  };
  await launch(designer, project);
  await migrate();
  await push(designer, 'Brought up to date');
  const first = await readBranch();
  expect(first.text).not.toMatch(olderForms);

  await designer.reload();
  await designer.getByRole('button', { name: 'Charger projet en cours' }).click();
  await waitForProject(designer);
  const application = designer.locator('#app-emulator');
  await expect(application.getByText('Rounds of old')).toBeVisible();
  await expect(application.getByText('Second twin')).toBeVisible();
  const picture = application.locator('img');
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);

  await migrate();
  await push(designer, 'All of it again');
  // An unchanged commit id means that the second round found nothing to save.
  expect((await readBranch()).configCommitId).toBe(first.configCommitId);
});
