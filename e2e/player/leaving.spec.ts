/*
 * Checks what becomes of typed text when a user goes away from a form, be it by the browser's
 * history, a button, a press beside a modal, Escape or the end of the whole browser. The tests
 * serve small projects with visit pages, and some make the database slow or have it refuse a
 * write. Slowness comes from holding back messages to workers, a refusal from a storage quota
 * without room or from a visit that is deleted already. What counts afterwards is the address, the
 * question whether to stay, and the text that is still there.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BrowserProcess } from '../platform/browser-process.ts';
import {
  button,
  link,
  listVisits,
  page as pageOf,
  piece,
  serveProject,
  visits,
} from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

let project: TestProject;
test.afterEach(() => project.close());

const question = (key: string, label: string, order = 0) =>
  piece('LabelAndTextQuestion', { key, label, order });
/**
 * The submission stands first in the list, and further actions follow it. An action that must not
 * run before the write is done, such as the link of 'Finish', also gets a queueOrder.
 */
const submitButton = (text: string, ...actions: Piece[]) => {
  const submission = piece('SubmitForm', { type: 'storeDB', database: 'visit' });
  const actionList = piece('ActionList', { actions: [submission, ...actions] });
  return piece('SubmitButton', { text, order: 9, actionList });
};
const back = button('Back', piece('Link', { type: 'HistoryPage' }));
/** Deletes the visit under its form. */
const deletion = button(
  'Delete',
  piece('ExecuteExpression', {
    expression: `updateStoreService.updateDocument({
          ...previousPageEntryData.formData.baseDocument,
          xxx_deleted: true,
        })`,
  }),
);

/** A visit with a form, over which another form can be opened. */
const visitPages = [
  pageOf('start', [link('Visits', 'home')]),
  pageOf('home', [listVisits('pageData.document.place')]),
  pageOf(
    'visit',
    [
      piece('Form', {
        elements: [
          question('remark', 'Remark'),
          submitButton('Save'),
          submitButton('Finish', piece('Link', { type: 'HistoryPage', queueOrder: 1 })),
        ],
      }),
      button('Modal', piece('OpenModal', { route: 'contact' })),
      button('Drawer', piece('OpenDrawer', { route: 'contact' })),
      deletion,
      back,
    ],
    { menu: true },
  ),
  pageOf('contact', [
    piece('Form', {
      elements: [
        question('place', 'Contact'),
        piece('MediaQuestion', { key: 'photo', button: button('Photo', piece('TakePicture')) }),
        // To close modals takes a moment, and what comes after it would close the next drawer.
        submitButton('Keep', piece('CloseDrawer'), piece('CloseModal')),
      ],
    }),
    back,
  ]),
];

/** It saves this long after the last change. */
const selfSavingForm = (valueChangeDebouceTime: number) =>
  piece('Form', {
    elements: [question('remark', 'Remark')],
    executeActionsOnValueChange: true,
    valueChangeDebouceTime,
    actionList: piece('ActionList', {
      actions: [piece('SubmitForm', { type: 'storeDB', database: 'visit' })],
    }),
  });
const selfSavingPages = [
  pageOf('home', [listVisits('pageData.document.place')]),
  pageOf('visit', [selfSavingForm(500), back, deletion]),
];

declare global {
  interface Window {
    /** Where there is such a list, nothing reaches the database. */
    heldMessages?: (() => void)[];
  }
}

/** Lets a test make writes as slow as it likes. */
function holdMessages(): void {
  // Playwright sends this function to the browser as text and runs it before the page's own
  // scripts, so it can use nothing from the module around it. The original method is kept and
  // called with the worker and arguments of the first call. Whether to hold is decided at each
  // message, so a test can start and stop holding while the page runs.
  const { postMessage } = Worker.prototype;
  Worker.prototype.postMessage = function (...message: unknown[]) {
    const send = () => Reflect.apply(postMessage, this, message) as void;
    if (window.heldMessages) {
      window.heldMessages.push(send);
    } else {
      send();
    }
  };
}

/** More than the database has room for when the disk is full. */
const longText = 'x'.repeat(90_000);

/** Answers what gives the room back. */
async function fillDisk(page: Page): Promise<() => Promise<unknown>> {
  // The quota is set to exactly what the origin uses at this moment, so any write that needs more
  // room fails while everything stored stays readable. Call it only after the page has opened and
  // the database is filled. The same command without a quotaSize lifts the limit.
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  const { usage: quotaSize } = await session.send('Storage.getUsageAndQuota', { origin });
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize });
  return () => session.send('Storage.overrideQuotaForOrigin', { origin });
}

test('a way back that comes just after a save has led away changes nothing', async ({ page }) => {
  project = await serveProject(visitPages, visits);
  await page.addInitScript(holdMessages);
  await page.goto(project.phone);
  await page.getByText('Visits').click();
  await page.getByText('Bakery').click();
  await page.getByRole('textbox', { name: 'Remark' }).fill('Ring twice');
  // A slow database, which keeps the next page from being painted.
  await page.evaluate(() => {
    // Each 150 ms the messages gathered so far are sent on in their order. splice(0) empties the
    // array in place, so window.heldMessages stays the same list and goes on collecting.
    const messages = (window.heldMessages = [] as (() => void)[]);
    setInterval(() => messages.splice(0).forEach((send) => send()), 150);
  });
  await page.getByRole('button', { name: 'Finish' }).click();
  // The step back has to fall into this moment, when Finish has already led away but the next page
  // is not shown yet. One step too many would end on start, the page before home.
  await page.locator('.app-opening').waitFor({ state: 'attached' });
  await page.evaluate(() => history.back());
  await expect(page.getByText('Bakery')).toBeVisible();
  await page.waitForTimeout(300);
  await expect(page).toHaveURL(/home$/);
});

for (const build of ['web', 'phone'] as const) {
  test(`a form over the page asks for itself before it is lost, ${build}`, async ({ page }) => {
    project = await serveProject(visitPages, visits);
    await page.goto(project[build]);
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const contact = page.getByRole('textbox', { name: 'Contact' });
    const remark = page.getByRole('textbox', { name: 'Remark' });
    const goBack = () => page.evaluate(() => history.back());
    // A point 5 pixels from the right and upper edges, which neither the modal nor the drawer
    // covers.
    const beside = () => page.mouse.click((page.viewportSize()?.width ?? 0) - 5, 5);
    await press('Visits');
    await page.getByText('Bakery').click();
    await remark.fill('Ring twice');

    // Both ways to open the contact form go through the same steps: three attempts to leave are
    // answered with 'Stay', then a 'Leave' drops the text, and a 'Keep' saves it. The page below
    // holds an unsaved remark all the while, which none of this may touch.
    for (const place of ['Modal', 'Drawer']) {
      await press(place);
      await contact.fill('Ann');
      for (const leave of [goBack, beside, () => page.keyboard.press('Escape')]) {
        await leave();
        await press('Stay');
        await expect(contact).toHaveValue('Ann');
      }
      // The camera goes alone.
      await press('Photo');
      await expect(page.getByRole('dialog', { name: /picture/i })).toBeVisible();
      await goBack();
      await expect(page.getByRole('dialog', { name: /picture/i })).toHaveCount(0);
      await expect(contact).toBeVisible();
      // The page below has a 'Back' button too, so the search is limited to the dialog around the
      // contact field.
      await contact.locator('xpath=ancestor::dialog').getByRole('button', { name: 'Back' }).click();
      await press('Leave');
      await expect(contact).toBeHidden();

      await press(place);
      await contact.fill('Ben');
      await press('Keep');
      await expect(contact).toBeHidden();
      // The form is opened afresh and nothing is typed. With nothing to lose, the step back must
      // close it without a question.
      await press(place);
      await expect(contact).toBeVisible();
      await goBack();
      await expect(contact).toBeHidden();
    }
    await goBack();
    await press('Stay');
    await expect(remark).toHaveValue('Ring twice');
  });
  test(`the way back waits for what is being saved, ${build}`, async ({ page }) => {
    project = await serveProject(visitPages, visits);
    await page.addInitScript(holdMessages);
    await page.goto(project[build]);
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const remark = page.getByRole('textbox', { name: 'Remark' });
    await press('Visits');
    for (const save of ['Save', 'Finish']) {
      await page.getByText('Bakery').click();
      await remark.fill(save);
      // From here on no message reaches the database, so the save that follows hangs until the
      // list is taken away again.
      await page.evaluate(() => (window.heldMessages = []));
      await press(save);
      // What is typed now would be lost.
      await expect(remark.locator('xpath=ancestor::app-element[1]')).toHaveAttribute('inert');
      // Two ways back are asked for while the save hangs. Neither may bring up the question, since
      // the text is on its way to the database, and together they may lead back one step only:
      // after the write the page must be home and not start. With 'Finish', its own link comes on
      // top of them.
      await page.evaluate(() => history.back());
      await press('Back');
      await page.waitForTimeout(300);
      await expect(page.getByRole('alertdialog')).toHaveCount(0);
      await expect(page).toHaveURL(/visit$/);

      await page.evaluate(() => {
        const messages = window.heldMessages;
        // The list goes first, and then the messages are sent in the order they came. Whatever the
        // application posts in answer goes straight to the worker, not into a list that nobody
        // empties any more.
        window.heldMessages = undefined;
        messages?.forEach((send) => send());
      });
      await expect(page.getByText('Bakery')).toBeVisible();
      await page.waitForTimeout(300);
      await expect(page).toHaveURL(/home$/);
      await page.getByText('Bakery').click();
      await expect(remark).toHaveValue(save);
      await press('Back');
    }
  });
  test(`a refused write keeps the user from leaving with "Finish", ${build}`, async ({ page }) => {
    project = await serveProject(visitPages, visits);
    await page.goto(project[build]);
    await page.getByText('Visits').click();
    await page.getByText('Bakery').click();
    await fillDisk(page);
    const remark = page.getByRole('textbox', { name: 'Remark' });
    await remark.fill(longText);
    // The link of 'Finish' is queued behind the submission, so it must not lead away once the
    // write has been refused.
    await page.getByRole('button', { name: 'Finish' }).click();
    await page.getByRole('button', { name: 'Stay' }).click();
    await expect(remark).toHaveValue(longText);
    // While a save runs, the form is inert. A save that fails has to end this too, or the user
    // could not change the text he was asked to stay for.
    await expect(page.locator('[inert]')).toHaveCount(0);
  });

  test(`a press whose run fails says so, ${build}`, async ({ page }) => {
    project = await serveProject(visitPages, visits);
    await page.goto(project[build]);
    // 'Save' comes after 'Delete' on purpose: the visit under the form is gone by then, and the
    // submission has nothing to write to.
    for (const press of ['Visits', 'Bakery', 'Delete', 'Save']) {
      await page.getByText(press, { exact: true }).click();
    }
    await expect(page.getByText('Something went wrong: this was not completed.')).toBeVisible();
  });

  test(`a form that saves by itself says when it can't, ${build}`, async ({ page }) => {
    project = await serveProject(selfSavingPages, visits);
    await page.goto(project[build]);
    const remark = page.getByRole('textbox', { name: 'Remark' });
    const refusal = page.getByRole('alert').getByText('Not saved');
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

    await page.getByText('Bakery').click();
    const emptyDisk = await fillDisk(page);
    // Whoever leaves at once hears of it, too.
    await remark.fill(longText);
    await press('Back');
    await press('Stay');
    await expect(refusal).toBeVisible();
    await emptyDisk();
    // The added full stop makes this another value than the refused one, so the form tries to save
    // again, this time with room for it.
    await remark.fill(`${longText}.`);
    await expect(refusal).toHaveCount(0);
    await press('Back');

    await page.getByText('Bakery').click();
    await expect(remark).toHaveValue(`${longText}.`);
    // Now the refusal has another cause: the disk has room, but the visit has been deleted. No
    // further change could get this text saved, so the way out is 'Leave'.
    await press('Delete');
    await remark.fill('Too late');
    await expect(refusal).toBeVisible();
    await press('Back');
    await press('Leave');
    await expect(page).toHaveURL(/home$/);
  });

  test(`what was typed outlives an application that the system ends, ${build}`, async () => {
    const openDatabase = piece('ManageDatabase', { username: '"worker"' });
    // The actionList replaces any that visits brings along, so the start opens a database without
    // filling it from there. The list of the second browser must therefore hold exactly one row,
    // the one the form has made.
    project = await serveProject(
      [pageOf('home', [listVisits('pageData.document.remark'), selfSavingForm(60_000)])],
      { ...visits, actionList: piece('ActionList', { actions: [openDatabase] }) },
    );
    const profile = await mkdtemp(join(tmpdir(), 'ended-'));
    // Each call starts a browser process of its own on the same profile folder, so what the first
    // one stored is all that the second one can know. The kill stands in finally, so a failed
    // expectation leaves no process behind.
    const openUntilKilled = async (use: (page: Page) => Promise<void>) => {
      const browser = await BrowserProcess.start(profile);
      try {
        await browser.page.goto(project[build]);
        await use(browser.page);
      } finally {
        await browser.kill();
      }
    };
    await openUntilKilled(async (page) => {
      await page.getByRole('textbox', { name: 'Remark' }).fill('Ring twice');
      await page.evaluate(() => {
        // The page can't be hidden for real here, so an own property covers document.hidden and
        // the event is sent by hand. The form would save by its timer only after 60 s, so what the
        // second browser finds does not come from that.
        Object.defineProperty(document, 'hidden', { value: true });
        document.dispatchEvent(new Event('visibilitychange'));
      });
      await page.waitForTimeout(200);
    });
    await openUntilKilled((page) => expect(page.getByRole('listitem')).toHaveText(['Ring twice']));
    // A killed browser may hold its files for a moment longer, and then the removal is tried
    // again.
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  });
}
