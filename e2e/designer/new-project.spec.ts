/*
 * Starts from a freshly begun project and follows it in the designer and on phones. Two shorter
 * tests use the project as it comes, checking its messages on failure and the comments that belong
 * to a note. The long one turns it into an application for machines and repairs, step by step,
 * each step building on what the earlier ones saved, and then uses the tagged result on a phone
 * with a camera, on a colleague's page and offline. One Hand makes the designer's and the phone's
 * counted inputs, and its total is checked at the very end.
 */
import { chromium, expect, test } from '@playwright/test';
import type { Locator, Page } from '@playwright/test';
import { join } from 'node:path';
import { beginProject } from '../../peers/new-project.ts';
import { findBrowser } from '../../scripts/browser.mjs';
import { createBoard, showToCamera } from '../fake-camera.ts';
import { isApplicationKept, serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';
import { waitForProject } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.setTimeout(180_000);

/** Works with mouse and keyboard alone, and counts each click and each text. */
class Hand {
  /**
   * A click counts 1 and a text counts 1, whatever its length. Key combinations such as select all
   * are left out.
   */
  count = 0;

  async press(target: Locator, button: 'left' | 'right' = 'left'): Promise<void> {
    this.count++;
    await target.click({ button });
  }

  /** Types in place of what stands in the field. */
  async type(field: Locator, text: string): Promise<void> {
    // Costs 2 when the field has to be clicked first, and 1 when it already has the cursor.
    await this.enter(field);
    // With everything selected, the first typed character replaces the old content.
    await field.press('ControlOrMeta+a');
    await this.write(field, text);
  }

  /** Types lines below those that are there. */
  async addLines(field: Locator, lines: string[]): Promise<void> {
    await this.enter(field);
    // Moves the cursor to the very end, because a click may have put it in the middle of the
    // existing lines.
    await field.press('ControlOrMeta+End');
    for (const line of lines) {
      // The line break is typed along with the line, so each line counts as one text.
      await this.write(field, `${line}\n`);
    }
  }

  /** Opens the list with a click, and types the beginning of a choice. */
  async choose(field: Locator, choice: string): Promise<void> {
    // The click that opens the list is counted here, although focus() stands in for it. With the
    // typed text, a choice costs 2.
    this.count++;
    await field.focus();
    await this.write(field, choice);
    // Typing picks an option by its first letters, so this makes sure that the right one was hit.
    await expect(field.locator('option:checked')).toContainText(choice);
  }

  /** A field that has the cursor needs no click. */
  private async enter(field: Locator): Promise<void> {
    if (!(await field.evaluate((element) => element === document.activeElement))) {
      await this.press(field);
    }
  }

  private async write(field: Locator, text: string): Promise<void> {
    // Keys are sent one by one, as the selection in a list depends on them, but they count as a
    // single text.
    this.count++;
    await field.pressSequentially(text);
  }
}

async function serveNewProject(): Promise<TestProject> {
  const defaultProjectCode = 'machines01';
  const project = await serveProject(undefined, undefined, {
    configDisplay: true,
    defaultProjectCode,
  });
  // The new project is begun in the folder above the one that the server reports, and under the
  // code that was given to the server as its default.
  await beginProject(join(project.folder, '..'), defaultProjectCode);
  return project;
}

/** Lets the database refuse the next new rows. */
function breakInserts(): void {
  // This function runs inside the page, so it can use nothing from this module. Replacing the
  // method on the prototype also reaches workers that are already running.
  const send = Worker.prototype.postMessage as (message: unknown, more?: unknown) => void;
  Worker.prototype.postMessage = function (this: Worker, message: unknown, more?: unknown) {
    const text = JSON.stringify(message);
    // stringify gives undefined for a message that JSON cannot express, hence the question mark.
    const isInsert = text?.includes('INSERT INTO');
    // "INSERT INTO note" becomes "IN note", which is no valid SQL, so the database itself reports
    // the failure. Other messages pass as they are, since a round trip through JSON would lose
    // values that it cannot hold.
    send.call(this, isInsert ? JSON.parse(text.replaceAll('INSERT INTO', 'IN')) : message, more);
  } as Worker['postMessage'];
}

test('a new project says what could not be saved or synchronised', async ({ page, context }) => {
  const project = await serveNewProject();
  await page.goto(project.phone);
  await page.getByRole('button', { name: 'New note' }).click();
  await page.getByLabel('Title').fill('Rake the leaves');
  // Set only after the page and the form are open, so that just the saving is hit.
  await page.evaluate(breakInserts);
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('This could not be saved.')).toBeVisible();
  // The typed title has to survive the failure, or the user would have to write it again.
  await expect(page.getByLabel('Title')).toHaveValue('Rake the leaves');

  // Loading the page anew also drops the replaced postMessage. The empty list shows that the
  // refused note left no row behind.
  await page.goto(project.phone);
  await expect(page.getByText('Nothing to show')).toBeVisible();
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Synchronise' }).click();
  await expect(page.getByText('The exchange with the server did not finish.')).toBeVisible();
  // The same button has to work again once the network is back, without a reload.
  await context.setOffline(false);
  await page.getByRole('button', { name: 'Synchronise' }).click();
  await expect(page.getByText('Exchange finished.')).toBeVisible();
  await project.close();
});

test('the comments of a note in a new project stay its own, on all devices', async ({
  page,
  browser,
}) => {
  const project = await serveNewProject();
  const synchronise = async (device: Page) => {
    await device.getByRole('button', { name: 'Synchronise' }).click();
    await expect(device.getByText('Exchange finished.')).toBeVisible();
  };
  // Expects the note to be open, and ends there again with the new comment in view.
  const comment = async (text: string) => {
    await page.getByRole('button', { name: 'New comment' }).click();
    await page.getByLabel('Text').fill(text);
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText(text)).toBeVisible();
  };
  await page.goto(project.phone);
  for (const title of ['Rake the leaves', 'Cut the hedge']) {
    await page.getByRole('button', { name: 'New note' }).click();
    // A note that is not saved yet offers no comments.
    await expect(page.getByText('Comments')).toBeHidden();
    await page.getByLabel('Title').fill(title);
    await page.getByRole('button', { name: 'Save' }).click();
  }
  await page.getByText('Rake the leaves').click();
  await comment('Before the rain');
  await page.goBack();
  await synchronise(page);
  await page.getByText('Rake the leaves').click();
  await expect(page.getByText('Before the rain')).toBeVisible();
  // One comment is written before the first exchange and one after it, so the link to the note is
  // tried both for a fresh row and for one that has been synchronised.
  await comment('And the path');
  await page.goBack();
  await synchronise(page);

  // A page opened from the browser has a context and storage of its own, so what it shows of the
  // notes must have come through the server.
  const other = await browser.newPage();
  await other.goto(project.phone);
  await synchronise(other);
  await other.getByText('Rake the leaves').click();
  await expect(other.getByText('Before the rain')).toBeVisible();
  await expect(other.getByText('And the path')).toBeVisible();
  await other.goBack();
  await other.getByText('Cut the hedge').click();
  // Waiting for the heading first gives the hidden check below a loaded page to look at. Without
  // it, the check could pass before anything is drawn.
  await expect(other.getByText('Comments')).toBeVisible();
  await expect(other.getByText('And the path')).toBeHidden();
  await other.close();
  await project.close();
});

// The shared browser is renamed, because the phone gets a browser of its own further down.
test('a new project becomes an application of its own on the phone, in 200 steps', async ({
  page,
  browser: colleagues,
}, info) => {
  const project = await serveNewProject();
  const hand = new Hand();
  const application = page.locator('#app-emulator');
  const form = page.locator('#display-element-form');
  // An exact label can occur more than once in the form, and the first one is taken.
  const field = (name: string) => form.getByLabel(name, { exact: true }).first();
  const named = (name: string, place: Page | Locator = page) =>
    place.getByRole('button', { name, exact: true }).first();
  const tab = (name: string) => page.getByRole('tab', { name });
  /** The innermost element of the page with a text. In "Config", nothing inside it can be pressed. */
  const element = (text: string) => application.locator('app-element', { hasText: text }).last();
  // The button is disabled again when the change has been taken over, so the next step cannot
  // overtake the saving.
  const save = async () => {
    await hand.press(named('Enregistrer'));
    await expect(named('Enregistrer')).toBeDisabled();
  };
  /** Leaves a picture of what the designer looks like by now. */
  const step = async (name: string, work: () => Promise<void>) => {
    await test.step(name, work);
    await page.screenshot({ path: info.outputPath(`${name}.png`) });
  };

  await step('01 launch', async () => {
    await page.goto(project.web);
    await hand.type(page.getByLabel('Username'), 'designer');
    await hand.type(page.getByLabel('Mot de passe'), 'Drawing-1');
    await hand.press(named('Connexion'));
    await hand.choose(page.getByLabel('Sélectionner un projet'), 'machines01');
    await hand.choose(page.locator('#branch-selection'), 'dev');
    await hand.press(named('Lancer'));
    await waitForProject(page);
  });

  await step('02 table', async () => {
    await hand.press(tab('Config globale'));
    await hand.press(page.getByText('Base de données', { exact: true }));
    const createTable = async (table: string, fields: string[][]) => {
      await hand.press(named('Ajouter une migration'));
      await hand.choose(page.getByLabel('Type de migration'), 'Création');
      await hand.type(page.getByLabel('Table impactée'), table);
      // A field costs 2, for the button and the name, and 2 more with a type: ['name'] makes 2,
      // ['photo', 'Image'] makes 4. Without a type, the preset one stays.
      for (const [name, type] of fields) {
        await hand.press(named('Ajouter un champ'));
        // The new field takes the cursor by itself, which saves a click. Until then, last() may
        // still find the field before it.
        await expect(page.getByLabel('Nom', { exact: true }).last()).toBeFocused();
        await hand.type(page.getByLabel('Nom', { exact: true }).last(), name);
        if (type) {
          await hand.choose(page.getByLabel('Type de données').last(), type);
        }
      }
    };
    await createTable('machine', [['api_id'], ['name'], ['kind'], ['service'], ['photo', 'Image']]);
    await createTable('repair', [['api_id'], ['work'], ['machine', 'Relation']]);
    // The relation is the last field of the last table, so the last list is the one that names its
    // target.
    await hand.choose(page.getByLabel('Base de donnée liée').last(), 'machine');
    await hand.press(named('Enregistrer configuration'));
    await hand.press(named('Update back (migrations + api)'));
    await hand.press(page.getByRole('alertdialog').getByRole('button').last());
    await hand.press(tab('Connexion'));
    // The project is loaded again after the update, before the steps that use the new tables.
    await hand.press(named('Charger projet en cours'));
    await waitForProject(page);
  });

  await step('03 list', async () => {
    await hand.press(application.getByText('Nothing to show'), 'right');
    await hand.type(field('database name'), 'machine');
    await save();
  });

  await step('04 form', async () => {
    await hand.press(named('New note', application));
    // In the simulator a left click works the application, here to open the form, while a right
    // click picks the piece to edit.
    await hand.press(named('Save', application), 'right');
    await hand.press(named('SubmitForm', form));
    await hand.type(field('database'), 'machine');
    await save();
  });

  await step('05 text', async () => {
    await hand.press(application.getByText('Title *'), 'right');
    await hand.type(field('Clé de la Question (key)'), 'name');
    await save();
  });

  // Leaves the saving to the caller, so that options or a button text can be added to the question
  // first.
  const ask = async (kind: string, label: string, key: string) => {
    await hand.press(named(kind, page.locator('.palette')));
    await hand.type(field('label'), label);
    await hand.type(field('Clé de la Question (key)'), key);
  };
  await step('06 choice', async () => {
    await hand.press(page.getByText('Ajouter un élément'));
    await ask('Dropdown', 'Kind', 'kind');
    for (const kind of ['Pump', 'Press']) {
      await hand.press(named('Ajouter une option'));
      // As with the table fields, the new option has to have the cursor before it is typed into.
      await expect(form.getByLabel('display', { exact: true }).last()).toBeFocused();
      await hand.type(form.getByLabel('display', { exact: true }).last(), kind);
      // The shown text and the stored value differ: "Pump" is displayed and "pump" is kept.
      await hand.type(form.getByLabel('value', { exact: true }).last(), kind.toLowerCase());
    }
    await save();
  });

  await step('07 date', async () => {
    await ask('Date picker', 'Next service', 'service');
    await save();
  });

  await step('08 picture', async () => {
    await ask('Media (picture or video)', 'Picture', 'photo');
    await hand.type(field('Texte du bouton'), 'Take');
    await save();
  });

  await step('09 row', async () => {
    await hand.press(page.getByLabel('Page', { exact: true }));
    await hand.press(page.getByRole('option', { name: 'home', exact: true }));
    // The piece is found by its expression, which stands in the simulator in place of a value. A
    // plain click picks it here.
    await hand.press(element('pageData.document.title'));
    await hand.type(field('Eval text'), 'pageData.document.name');
    await save();
  });

  const choosePage = async (name: string) => {
    await hand.press(page.getByLabel('Page', { exact: true }));
    await hand.press(page.getByRole('option', { name, exact: true }));
  };
  await step('10 repairs', async () => {
    await choosePage('note');
    await hand.press(element('pageData.document.text'));
    await hand.type(field('Eval text'), 'pageData.document.work');
    await save();
    await hand.press(named('ListBasic', form));
    await hand.type(field('database name'), 'repair');
    await hand.type(field('key'), 'machineXmachine.xxx_id');
    await save();
  });

  await step('11 repair', async () => {
    await choosePage('comment');
    await hand.press(element('Text'));
    await hand.type(field('Clé de la Question (key)'), 'work');
    await save();
    await hand.press(element('Save'));
    await hand.press(named('SubmitForm', form));
    await hand.type(field('database'), 'repair');
    await hand.type(field('evalKey'), 'document.machine');
    await save();
    // Goes back to the first page, where the next step looks for its button.
    await choosePage('home');
  });

  await step('12 synchronisation', async () => {
    await hand.press(element('Synchronise'));
    await hand.press(named('Synchronization', form));
    for (const table of ['machine', 'repair']) {
      await hand.choose(field('Table à ajouter'), table);
      await hand.press(named('Ajouter la table', form));
      await hand.type(form.getByLabel('pullSuffix').last(), `${table}/documents`);
      // The second suffix is filled in from the first: "machine/documents" gives "machine/". The
      // hand types one text less per table.
      await expect(form.getByLabel('putSuffix').last()).toHaveValue(`${table}/`);
    }
    await save();
  });

  await step('13 texts', async () => {
    await hand.press(tab('Trads'));
    // A line is a key, a colon and a text. Pieces added in the steps above have their English
    // label as key, so just the French list needs lines such as "Kind:Type" for them.
    const languages = {
      en: [
        'home.title:Machines',
        'note.new:New machine',
        'note.page:Machine',
        'note.title:Name',
        'comment:Repairs',
        'comment.new:New repair',
        'comment.page:Repair',
        'comment.text:Work',
      ],
      fr: [
        'home.title:Machines',
        'note.new:Nouvelle machine',
        'note.page:Machine',
        'note.title:Nom',
        'Kind:Type',
        'Pump:Pompe',
        'Press:Presse',
        'Next service:Prochain entretien',
        'Picture:Photo',
        'Take:Prendre',
        'comment:Réparations',
        'comment.new:Nouvelle réparation',
        'comment.page:Réparation',
        'comment.text:Travail',
      ],
    };
    for (const [language, lines] of Object.entries(languages)) {
      await hand.choose(page.getByLabel('Langue'), language);
      // The eight English lines cost 9, one click and eight texts. The language has to be chosen
      // first, as the lines go into whichever one is selected.
      await hand.addLines(page.getByLabel('Traductions'), lines);
      await hand.press(named('Sauvegarder'));
    }
  });

  await step('14 push', async () => {
    await hand.press(page.getByRole('button', { name: 'commit(s) en attente' }));
    await hand.press(named('Tout sélectionner'));
    await hand.type(page.getByLabel('Fonctionnalité à enregistrer'), 'Machines and their services');
    await hand.press(named('Avec fusion'));
    await expect(page.getByRole('button', { name: '0 commit(s) en attente' })).toBeVisible();
  });

  await step('15 tag', async () => {
    await hand.press(tab('Versions de config'));
    await hand.press(page.getByRole('row', { name: 'PROD' }).getByRole('button').last());
    // The field for a commit id is given the name of the branch, so the tag PROD follows from what
    // was pushed to dev in the step before.
    await hand.type(page.getByRole('dialog').getByLabel('Config commit id'), 'dev');
    await hand.press(named('Enregistrer', page.getByRole('dialog')));
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

  // The phone needs its own browser, because the picture for the camera is passed as launch
  // arguments. The locale is what makes the application speak French from here on.
  const browser = await chromium.launchPersistentContext(info.outputPath('profile'), {
    executablePath: findBrowser(),
    args: await showToCamera(info.outputPath('scene.y4m'), createBoard(800, 600, 100)),
    locale: 'fr-FR',
    viewport: { width: 390, height: 760 },
    hasTouch: true,
  });
  // A persistent context opens with a page already in it, so none has to be made.
  const [phone] = browser.pages();
  phone.setDefaultTimeout(15_000);
  const look = (name: string) => phone.screenshot({ path: info.outputPath(`${name}.png`) });
  await phone.goto(project.phone);
  // The same hand goes on counting, so the limit covers the making of the application and its use
  // on the phone.
  await hand.press(named('Nouvelle machine', phone));
  await hand.type(phone.getByLabel('Nom'), 'P-12');
  // "Pompe" and "Presse" begin with the same letter, so the typing has to go beyond it to reach
  // the right one.
  await hand.choose(phone.getByLabel('Type'), 'Presse');
  await hand.press(named('Prendre', phone));
  await hand.press(named('Prendre la photo', phone));
  await expect(phone.locator('.media-img')).toBeVisible();
  await look('16 form');
  await hand.press(named('Enregistrer', phone));
  await hand.press(named('Synchroniser', phone));
  await expect(phone.getByText('Échange terminé.')).toBeVisible();
  // Asks the server directly, so the message on the phone is not the sole proof that the row was
  // sent.
  const answer = await fetch(`${project.peers}/back-end/machines01/machine/documents`);
  expect(await answer.text()).toContain('P-12');
  await look('17 list');

  await hand.press(phone.getByText('P-12'));
  await hand.press(named('Nouvelle réparation', phone));
  await hand.type(phone.getByLabel('Travail'), 'Joint changé');
  await hand.press(named('Enregistrer', phone));
  await expect(phone.getByText('Joint changé')).toBeVisible();
  await look('18 repair');
  // The new repair is still on this phone alone, so a second exchange is needed before the
  // colleague can see it.
  await phone.goBack();
  await hand.press(named('Synchroniser', phone));
  await expect(phone.getByText('Échange terminé.')).toBeVisible();

  // A separate context with empty storage, so both the machine and its repair have to come from
  // the server. These clicks go past the hand and are not counted.
  const colleague = await colleagues.newPage({ locale: 'fr-FR' });
  await colleague.goto(project.phone);
  await colleague.getByRole('button', { name: 'Synchroniser' }).click();
  await colleague.getByText('P-12').click();
  await expect(colleague.getByText('Joint changé')).toBeVisible();
  await colleague.close();

  // Cutting the network before the application is kept would leave the reload with nothing to
  // start from.
  await expect.poll(() => phone.evaluate(isApplicationKept), { timeout: 45_000 }).toBe(true);
  await browser.setOffline(true);
  await phone.reload();
  await hand.press(phone.getByText('P-12'));
  await expect(phone.getByLabel('Nom')).toHaveValue('P-12');
  // Offline, the row, its choice and its photo have to come from the device, and the stored
  // "press" is still shown in French.
  await expect(phone.getByLabel('Type').locator('option:checked')).toHaveText('Presse');
  await expect(phone.locator('.media-img')).toBeVisible();
  await look('19 row');
  await browser.close();
  await project.close();

  // Checked last, so a count above the limit does not hide a fault in the application itself.
  expect(hand.count, 'clicks and typed texts').toBeLessThanOrEqual(200);
});
