/*
 * Follows two phones through changes of the columns of one table, while their owners go on
 * writing, partly offline and partly with an older version of the application. Designer changes
 * the columns, pushes them and chooses the version that phones get; Person writes, exchanges and
 * restarts. The steps of the test build on each other: the notes and columns that one step leaves
 * are the start of the next. A phone keeps its version until it is restarted, so the place of each
 * restart decides which version meets which data.
 */
import { expect, test } from '@playwright/test';
import type { Browser, Page } from '@playwright/test';
import { join } from 'node:path';
import { beginProject } from '../../peers/new-project.ts';
import { pressBack, serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';
import { choosePage, launch, push } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

const code = 'notes01';

/**
 * The new project is created beside the sample in the served folder, and its code is the one that
 * phones get by default.
 */
async function serveNotes(): Promise<TestProject> {
  const environment = { configDisplay: true, defaultProjectCode: code, defaultProjectTag: 'DEV' };
  const project = await serveProject(undefined, undefined, environment);
  await beginProject(join(project.folder, '..'), code);
  return project;
}

/** Somebody with a phone of his own. */
class Person {
  readonly phone: Page;

  constructor(phone: Page) {
    this.phone = phone;
  }

  static async meet(browser: Browser, project: TestProject): Promise<Person> {
    // A context of its own gives each person a separate storage and a separate network switch,
    // like a second device.
    const phone = await (await browser.newContext()).newPage();
    await phone.goto(project.phone);
    return new Person(phone);
  }

  /** Writes a note, or changes the one of that title. */
  async write(answers: Record<string, string>, title?: string): Promise<void> {
    await (title
      ? this.phone.getByText(title, { exact: true }).click()
      : this.phone.getByRole('button', { name: 'New note' }).click());
    for (const [label, answer] of Object.entries(answers)) {
      await this.phone.getByLabel(label).fill(answer);
    }
    await this.phone.getByRole('button', { name: 'Save' }).click();
    // The list is back, so the next call can start from there.
    await expect(this.phone.getByRole('button', { name: 'New note' })).toBeVisible();
  }

  async synchronise(): Promise<void> {
    // A locator looks only when it is used, so this one does not yet hold on to an old notice that
    // is removed below.
    const done = this.phone.getByText('Exchange finished.');
    // That of the last time may still be there.
    await this.phone
      .locator('.platform-notice')
      .evaluateAll((notices) => notices.forEach((notice) => notice.remove()));
    await this.phone.getByRole('button', { name: 'Synchronise' }).click();
    await expect(done).toBeVisible();
    // For a moment after a press on a button, rows take none.
    await this.phone.waitForTimeout(200);
  }

  /** Starts the application again, which brings the newest version. */
  async restart(): Promise<void> {
    await this.phone.reload();
    await expect(this.phone.getByRole('button', { name: 'New note' })).toBeVisible();
  }

  /**
   * Opens a note from the list, compares one answer and goes back, so the list is shown again for
   * the next call.
   */
  async expectAnswer(title: string, label: string, answer: string): Promise<void> {
    await this.phone.getByText(title, { exact: true }).click();
    await expect(this.phone.getByLabel(label)).toHaveValue(answer);
    await pressBack(this.phone);
  }
}

/** The designer's hands. */
class Designer {
  private readonly page: Page;

  constructor(page: Page) {
    this.page = page;
  }

  /** Saves a change of the columns, and answers what he was asked about it. */
  async migrate(type: string, names: Record<string, string>): Promise<string> {
    const { page } = this;
    const field = (name: string) => page.getByLabel(name, { exact: true });
    await page.getByRole('tab', { name: 'Config globale' }).click();
    const add = page.getByRole('button', { name: 'Ajouter une migration' });
    // The heading is pressed only if the section is still closed; a second call may find it open.
    if (!(await add.isVisible())) {
      await page.getByText('Base de données', { exact: true }).click();
    }
    await add.click();
    await field('Type de migration').selectOption(type);
    await field('Table impactée').fill('note');
    for (const [label, name] of Object.entries(names)) {
      await field(label).fill(name);
    }
    await page.getByRole('button', { name: 'Enregistrer configuration' }).click();
    const saved = page.getByText('Le simulateur aura cette base');
    const question = page.getByRole('alertdialog').locator('p');
    // Waits until either of the two is there. The isVisible below does not wait, so without this
    // line it could answer before the designer has.
    await expect(saved.or(question)).toBeVisible();
    if (await saved.isVisible()) {
      return '';
    }
    const text = await question.innerText();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(saved).toBeVisible();
    return text;
  }

  /** Has phones get the version of that push. */
  async deliver(description: string): Promise<void> {
    const { page } = this;
    await page.getByRole('tab', { name: 'Versions de config' }).click();
    await page.getByRole('button', { name: 'Modifier DEV' }).click();
    // The commit is found by the description given to push, so the descriptions in this test have
    // to differ.
    const commit = page.locator('datalist option', { hasText: description });
    const id = (await commit.first().getAttribute('value')) ?? '';
    await page.getByLabel('Config commit id').fill(id);
    await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
    // The message of an earlier delivery may still be shown, so the last one counts.
    await expect(page.getByText('Tag successfully saved').last()).toBeVisible();
  }

  async ask(label: string, key: string): Promise<void> {
    const { page } = this;
    await page.getByRole('tab', { name: 'Modifier une page' }).click();
    await choosePage(page, 'note');
    // The new question is added from the title of the page "note". The press is forced, so it does
    // not wait until the title could take it by itself.
    const title = page.locator('#app-emulator').getByText('Title *');
    await title.click({ button: 'right', force: true });
    await page.getByText('Ajouter un élément').click();
    await page.getByRole('button', { name: 'Input with separate label' }).click();
    await page.getByLabel('label', { exact: true }).fill(label);
    await page.getByLabel('Clé de la Question (key)').fill(key);
    await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
    await expect(page.locator('#app-emulator').getByText(label)).toBeVisible();
  }
}

test('what is typed while columns come, get other names and go stays', async ({
  page,
  browser,
}) => {
  const project = await serveNotes();
  const documents = async () =>
    (await (await fetch(`${project.peers}/back-end/${code}/note/documents`)).json()).documents;
  // Ann's phone is opened first, then Ben's, each with an empty storage.
  const [ann, ben] = [await Person.meet(browser, project), await Person.meet(browser, project)];
  const designer = new Designer(page);
  const goOffline = (isOffline: boolean) =>
    Promise.all([ann, ben].map(({ phone }) => phone.context().setOffline(isOffline)));
  await ann.write({ Title: 'Roof' });
  await ann.synchronise();
  await ben.synchronise();
  await launch(page, project, 'dev', code);

  await test.step('a column more', async () => {
    // A new column touches no existing question, so nothing is asked.
    expect(await designer.migrate('Ajout de colonne', { Nom: 'floor' })).toBe('');
    await designer.ask('Floor', 'floor');
    // Ben changes the title offline in the old version, while Ann fills in the floor in the new
    // one. Ann still looks for "Roof", since his title has not reached her. The back end must end
    // up with both changes in one note.
    await ben.phone.context().setOffline(true);
    await ben.write({ Title: 'North roof' }, 'Roof');
    await push(page, 'Notes have a floor');
    await ann.restart();
    await ann.write({ Floor: '3rd' }, 'Roof');
    await ann.synchronise();
    await ben.phone.context().setOffline(false);
    await ben.synchronise();
    expect(await documents()).toMatchObject([{ title: 'North roof', floor: '3rd' }]);
    // Ben gets the question about the floor only with the new version.
    await ben.restart();
    await ben.synchronise();
    await ben.expectAnswer('North roof', 'Floor', '3rd');
  });
  await test.step('a renamed one', async () => {
    // Ann fetches the title "North roof" first, because both are about to change that note
    // offline.
    await ann.synchronise();
    await goOffline(true);
    await ann.write({ Floor: '4th' }, 'North roof');
    await ben.write({ Title: 'Flat roof' }, 'North roof');
    await ben.write({ Title: 'Cellar', Floor: 'below' });
    const question = await designer.migrate('Modification de colonne', {
      'Ancien nom': 'floor',
      Nom: 'level',
    });
    expect(question).toContain('Ces questions suivent : LabelAndTextQuestion');
    await push(page, 'The floor is a level');
    await goOffline(false);
    // Ann has not restarted, so she sends "4th" from the version that still knows the column as
    // "floor". It must arrive as "level".
    await ann.synchronise();
    await ben.restart();
    // Ben sends his changes, Ann fetches them, and the second turn of Ben brings him whatever she
    // added. Without it he could miss her last exchange.
    for (const person of [ben, ann, ben]) {
      await person.synchronise();
    }
    expect(await documents()).toMatchObject([
      { title: 'Flat roof', level: '4th' },
      { title: 'Cellar', level: 'below' },
    ]);
    // Only the column was renamed. The question keeps its label "Floor" and now follows "level".
    await ann.expectAnswer('Cellar', 'Floor', 'below');
    await ben.expectAnswer('Flat roof', 'Floor', '4th');
  });
  await test.step('a deleted one', async () => {
    const question = await designer.migrate('Supression de colonne', { Nom: 'level' });
    expect(question).toContain("S'en servent : LabelAndTextQuestion");
    await push(page, 'Nobody needs the level');
    // Ann now works without the column, while Ben still has it and fills it in.
    await ann.restart();
    await ann.write({ Title: 'Dry cellar' }, 'Cellar');
    await ben.write({ Floor: 'ground' }, 'Cellar');
    await ben.synchronise();
    await ann.synchronise();
    await ben.synchronise();
    // The back end keeps the deleted column with its values, and even takes Ben's "ground" beside
    // Ann's new title.
    expect(await documents()).toMatchObject([
      { title: 'Flat roof', level: '4th' },
      { title: 'Dry cellar', level: 'ground' },
    ]);
  });

  await test.step('back to an older version', async () => {
    // This version knows the column as "floor" again, although the back end calls it "level" by
    // now. Both phones must find the old values there.
    await designer.deliver('Notes have a floor');
    await ann.restart();
    await ben.restart();
    await ann.synchronise();
    await ben.synchronise();
    await ann.expectAnswer('Dry cellar', 'Floor', 'ground');
    await ben.expectAnswer('Dry cellar', 'Floor', 'ground');
    // Ann sends her answer before the next change of version, Ben does not. His "deep" has to
    // survive the restart on his phone and be sent under the new name.
    await ann.write({ Floor: '5th' }, 'Flat roof');
    await ben.write({ Floor: 'deep' }, 'Dry cellar');
    await ann.synchronise();
    await designer.deliver('The floor is a level');
    // What he typed has not left yet.
    await ben.restart();
    await ann.restart();
    for (const person of [ben, ann, ben]) {
      await person.synchronise();
    }
    // Both answers must be on both phones, whichever version they were typed in.
    for (const person of [ann, ben]) {
      await person.expectAnswer('Flat roof', 'Floor', '5th');
      await person.expectAnswer('Dry cellar', 'Floor', 'deep');
    }
  });
});
