/*
 * Walks through the application as a user does, in Firefox or, when ENGINE says so, in WebKitGTK.
 * Each test first serves a project and starts a browser, and puts both into the shared variables
 * that the hook closes afterwards. One test fills in a visit, cuts off the server, starts again
 * and synchronises; the other changes a label in the designer and looks for it on the phone page.
 */
import { expect, test } from '@playwright/test';
import { mkdir } from 'node:fs/promises';
import { findBrowser } from '../../scripts/browser.mjs';
import { serveDesigner } from '../designer/designer-page.ts';
import { isApplicationKept, serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';
import { Visitor } from './visitor.ts';
import { startWebKit } from './webkit.ts';
import { startFirefox } from './firefox.ts';

let project: TestProject;
let visitor: Visitor;
test.afterEach(async () => {
  await visitor.close();
  await project.close();
});

const isWebKit = process.env['ENGINE'] === 'webkit';

/** Starts the browser with what it kept the last time. */
async function start(): Promise<Visitor> {
  if (isWebKit) {
    return new Visitor(await startWebKit());
  }
  // The folder belongs to the running test, so a second start within it finds the storage of the
  // first, and mkdir accepts that it is there.
  const profile = test.info().outputPath('profile');
  await mkdir(profile, { recursive: true });
  return new Visitor(await startFirefox(findBrowser('firefox')!, profile));
}

/** WebKitGTK forgets everything with its window: there, only the page starts again. */
async function restart(): Promise<void> {
  if (!isWebKit) {
    // The old browser must have ended before another one takes the same profile. The new one
    // replaces it in the variable, so that the hook closes the right one.
    await visitor.close();
    visitor = await start();
  }
}

test('a visit is written, kept without a network, and exchanged', async () => {
  project = await serveProject();
  const getVisits = async () =>
    (await fetch(`${project.peers}/back-end/maintenance01/visit/documents`)).text();
  visitor = await start();
  await visitor.open(project.phone);
  await visitor.press('Oven, yearly check');
  await visitor.press('Time');
  await visitor.type('9');
  await visitor.write('Remarks', ' Ring twice.');
  await visitor.write('Serial number', 'B-1207');
  await visitor.press('Choose');
  await visitor.press('Leaks');
  await visitor.press('OK');
  await visitor.press('Finish');
  await visitor.see('Ring twice.');
  // The server may only be cut off once the browser keeps the application, or the page could not
  // open again.
  await expect.poll(() => visitor.evaluate(`(${isApplicationKept})()`)).toBe(true);

  project.setReachable(false);
  await restart();
  await visitor.open(project.phone);
  await visitor.see('Ring twice.');
  project.setReachable(true);
  await visitor.press('Synchronise');
  await expect.poll(getVisits).toContain('Ring twice.');
  // The answers belong to the same visit as the remark, so once that has arrived they are checked
  // without polling.
  for (const answer of ['09:30', 'B-1207', 'leaks']) {
    expect(await getVisits()).toContain(answer);
  }
});

test('a label is changed in the designer, pushed, and on the next phone', async () => {
  project = await serveDesigner();
  visitor = await start();
  await visitor.open(project.web);
  await visitor.write('Username', 'designer');
  // The last character is the Enter key of WebDriver, so typing also submits the field.
  await visitor.write('Mot de passe', 'Drawing-1\uE007');
  await visitor.write('Sélectionner un projet', 'Maint');
  await visitor.press('Lancer');
  // Button 2 is the right one, which selects the element for editing.
  await visitor.press("Today's round", 2);
  // Writing starts at the end of the field, so the old title stays in front of the added words.
  await visitor.write('Texte', ' and tomorrow\uE007');
  await visitor.press('1 commit(s) en attente');
  await visitor.press('Tout sélectionner');
  await visitor.write('Fonctionnalité à enregistrer', 'A longer title');
  await visitor.press('Avec fusion');
  await visitor.see('0 commit(s) en attente');
  await visitor.open(project.phone);
  await visitor.see('and tomorrow');
});
