/*
 * Checks that a form stays usable when the conditions of its questions depend on the answers or
 * the validity of that same form. The first tests open a stored row under hand-written conditions,
 * change one field and expect the list to show it beside the two untouched values. The others fill
 * pages with forms whose conditions are drawn at random, and time the page after each input. A
 * test puts its project into the shared variable, and the hook closes it from there.
 */
import { expect, test } from '@playwright/test';
import { Random } from '../../scripts/faults/random.ts';
import { listVisits, page as pageOf, piece, serveProject, visitFlow } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

/** Conditions of two questions that answer each other, or themselves. */
const pairs = {
  'each unless there is the other': {
    phone: '!globalForm.value.mail',
    mail: '!globalForm.value.phone',
  },
  'once all is valid': { phone: 'globalForm.valid', mail: null },
  'once all is answered': { phone: 'Object.values(globalForm.value).every(Boolean)', mail: null },
};
const names = ['place', 'phone', 'mail'];

/**
 * Only the phone is required, so a condition on globalForm.valid hangs on the very question that
 * it shows or hides. The random forms use other keys, so nothing is required there.
 */
const ask = (key: string, order: number, dynamicCondition: string | null = null) =>
  piece('LabelAndTextQuestion', {
    key,
    label: key,
    order,
    required: key === 'phone',
    dynamicCondition,
    checkConditionOnlyOnce: false,
  });
const settings = {
  databaseManager: piece('DatabaseManager', {
    migrations: {
      1: {
        id: '1',
        type: 'createTable',
        tableName: 'visit',
        fields: names.map((name) => ({ name, type: 'TEXT' })),
      },
    },
  }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      piece('ExecuteExpression', {
        expression: `updateStoreService.updateDocuments('visit', [{ place: 'Bakery', phone: '03 20', mail: 'a@b.fr' }])`,
      }),
    ],
  }),
  ...visitFlow,
};
const list = listVisits('["place", "phone", "mail"].map((key) => pageData.document[key]).join()');

let project: TestProject;
// Closing here, not at the end of a test, also covers a test that fails halfway.
test.afterEach(() => project.close());

for (const [name, { phone, mail }] of Object.entries(pairs)) {
  for (const build of ['web', 'phone'] as const) {
    test(`a row opens and is saved, though a question is asked ${name}, ${build}`, async ({
      page,
    }) => {
      const save = piece('SubmitButton', {
        text: 'Save',
        order: 3,
        actionList: piece('ActionList', {
          actions: [
            piece('SubmitForm', { type: 'storeDB', database: 'visit' }),
            piece('Link', { type: 'HistoryPage', queueOrder: 1 }),
          ],
        }),
      });
      const elements = [ask('place', 0), ask('phone', 1, phone), ask('mail', 2, mail), save];
      const form = piece('Form', { elements });
      project = await serveProject([pageOf('home', [list]), pageOf('visit', [form])], settings);
      await page.goto(project[build]);
      await page.getByRole('listitem').click();
      await page.getByLabel('place').fill('');
      // Key by key, so that the form changes with each letter and its conditions have a reason to
      // be asked again in between. A page that hangs fails here after five seconds.
      await page.getByLabel('place').pressSequentially('Town hall', { timeout: 5000 });
      await page.getByRole('button', { name: 'Save' }).click();
      // Nobody touched phone and mail, so their stored values must survive the save even if their
      // questions were hidden.
      await expect(page.getByRole('listitem')).toContainText('Town hall,03 20,a@b.fr');
    });
  }
}

const PAGES = 2;
const FORMS_ON_PAGE = 25;

/** A form whose questions ask for each other's answers, as somebody in a hurry might have them do. */
function createForm(random: Random, order: number): Piece {
  const keys = ['a', 'b', 'c', 'd'];
  // The picked key may be that of the question itself, which then depends on its own answer.
  const answer = () => `globalForm.value.${random.pick(keys)}`;
  const createTerm = () =>
    random.pick([
      answer(),
      `!${answer()}`,
      `${answer()} === undefined`,
      `${answer()} === ${answer()}`,
      'globalForm.valid',
      'Object.values(globalForm.value).every(Boolean)',
      `Object.keys(globalForm.value).length > ${random.between(0, 3)}`,
    ]);
  // Index 0 is falsy, so the first question gets no condition and each form keeps a field to type
  // into. The others join two terms, for instance "globalForm.valid || !globalForm.value.c".
  const elements = keys.map((key, index) =>
    ask(key, index, index ? `${createTerm()} ${random.pick(['&&', '||'])} ${createTerm()}` : null),
  );
  return piece('Form', { usePageData: false, order, elements });
}

/** Types into all fields, and answers how long the page took at most until it was on the screen, in milliseconds. */
async function typeEverywhere(): Promise<number> {
  let slowest = 0;
  for (const form of document.querySelectorAll('app-form')) {
    for (const text of ['x', 'xy', '']) {
      // The list is fixed when it is queried: a field that appears while typing gets its turn with
      // the next text only.
      for (const field of form.querySelectorAll<HTMLInputElement>('input, textarea')) {
        const start = performance.now();
        field.value = text;
        field.dispatchEvent(new Event('input', { bubbles: true }));
        // The callback of a frame runs before painting and the timeout in it afterwards, so the
        // measured time includes the rendering.
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
        slowest = Math.max(slowest, performance.now() - start);
      }
    }
  }
  return slowest;
}

for (const build of ['web', 'phone'] as const) {
  test(`the page answers within a second, whatever its conditions ask, ${build}`, async ({
    page,
  }) => {
    test.slow();
    const random = new Random(50);
    const routes = Array.from({ length: PAGES }, (_, index) => `forms-${index}`);
    const pages = routes.map((route) =>
      pageOf(
        route,
        Array.from({ length: FORMS_ON_PAGE }, (_, order) => createForm(random, order)),
      ),
    );
    project = await serveProject(pages);
    for (const route of routes) {
      await page.goto(`${project[build]}main/dynamic-page/${route}`);
      // The typing looks up the forms once, so they must all be there before it begins.
      await expect(page.locator('app-form')).toHaveCount(FORMS_ON_PAGE);
      expect(await page.evaluate(typeEverywhere), route).toBeLessThan(1000);
    }
  });
}
