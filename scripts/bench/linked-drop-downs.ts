/*
 * Times how long a form needs after a customer is chosen, until 20 dependent drop-downs have new
 * options. The documents are made so that the position of a customer in the list equals the number
 * of its sites. The page can therefore tell from the number of options alone whether a drop-down
 * has followed. One page serves all rounds, and the median of their times is reported.
 */
import type { Browser, Page } from '@playwright/test';
import { page as pageOf, piece, serveProject } from '../../e2e/player/test-project.ts';
import { reportTime } from './report.ts';

export const LINKED_DROP_DOWNS = '20 linked drop-downs';
const COUNT = 20;
const CUSTOMERS = 9;
/** Slower answers to a press are noticed, in milliseconds. */
const GOAL = 100;

/** Chooses a customer in a form, until 20 other drop-downs offer the sites of that one. */
export async function measureLinkedDropDowns(browser: Browser, rounds: number): Promise<void> {
  const project = await serveProject([pageOf('home', [createForm()])], {
    actionList: piece('ActionList', {
      actions: [piece('ManageDatabase', { username: '"worker"' }), createDocuments()],
    }),
  });
  const page = await browser.newPage();
  await page.goto(project.web);
  // Counted from 0, this is the 21st drop-down: the parent and its 20 children are there.
  await page.locator(`select >> nth=${COUNT}`).waitFor();
  // The tenth option, as an empty one stands before the nine customers. Options of a closed
  // drop-down don't count as visible, so being attached has to do.
  await page.locator('select >> nth=0 >> option').nth(CUSTOMERS).waitFor({ state: 'attached' });
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    // Goes down from 9, so each round expects another number of sites and can't be settled by the
    // options of the last one. Up to nine rounds have a customer of their own.
    times.push(await choose(page, CUSTOMERS - round));
    await page.waitForTimeout(300);
  }
  await page.close();
  await project.close();
  reportTime(LINKED_DROP_DOWNS, times, GOAL);
}

function choose(page: Page, customer: number): Promise<number> {
  return page.evaluate(async (siteCount) => {
    const [parent, ...children] = document.querySelectorAll('select');
    const start = performance.now();
    parent.selectedIndex = siteCount;
    // A script that sets the index causes no event, so the form would not notice the choice.
    parent.dispatchEvent(new Event('change', { bubbles: true }));
    // One more for the empty option: the customer at position 3 has 3 sites, which makes 4
    // options.
    const isSettled = () => children.every(({ options }) => options.length === siteCount + 1);
    do {
      await new Promise(requestAnimationFrame);
    } while (!isSettled());
    return performance.now() - start;
  }, customer);
}

function createForm() {
  const createDropDown = (order: number, database: string, values: object) =>
    piece('DropdownQuestion', {
      order,
      key: `${database}${order}`,
      label: database,
      databaseOptions: piece('DDDatabaseConfig', {
        database,
        valueFieldType: 'LocalKey',
        labelField: 'name',
      }),
      ...values,
    });
  // Its key becomes customer0, the name by which the children refer to their parent.
  const parent = createDropDown(0, 'customer', { transferValueDynamically: true });
  const children = Array.from({ length: COUNT }, (_, index) =>
    createDropDown(index + 1, 'site', {
      parent: 'customer0',
      parentRefField: 'customer',
      cascadeUseRelation: true,
    }),
  );
  return piece('Form', { elements: [parent, ...children] });
}

/** The newest customer comes first in the list: the first has one site, the second two, and so on. */
function createDocuments() {
  // Customer 1 gets 9 sites and customer 9 gets one, 45 in all. With the newest first, customer 9
  // stands at position 1 and customer 1 at position 9.
  const sites = Array.from({ length: CUSTOMERS }, (_, index) =>
    Array.from({ length: CUSTOMERS - index }, (_each, site) => ({
      name: `Site ${site}`,
      customer_localDB: index + 1,
    })),
  );
  const customers = sites.map((_, index) => ({ name: `Customer ${index + 1}` }));
  return piece('ExecuteExpression', {
    queueOrder: 1,
    expression: `updateStoreService.createDocuments('customer', ${JSON.stringify(customers)}).pipe(
      rxjsOperators.concatMap(() =>
        updateStoreService.createDocuments('site', ${JSON.stringify(sites.flat())})))`,
  });
}
