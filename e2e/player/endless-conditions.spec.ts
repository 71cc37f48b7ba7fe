import { expect, test } from '@playwright/test';
import { listVisits, page as pageOf, piece, serveProject, visitFlow } from './test-project.ts';
import type { TestProject } from './test-project.ts';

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
      await page.getByLabel('place').pressSequentially('Town hall', { timeout: 5000 });
      await page.getByRole('button', { name: 'Save' }).click();
      await expect(page.getByRole('listitem')).toContainText('Town hall,03 20,a@b.fr');
    });
  }
}
