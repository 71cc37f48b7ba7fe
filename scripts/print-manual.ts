// Prints docs/config-management.html into the PDF to which the designer's readme leads, when its text has changed.
import { chromium } from '@playwright/test';
import { createHash } from 'node:crypto';
import { appendFileSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { findBrowser } from './browser.mjs';

const manual = join(import.meta.dirname, '../docs/config-management.html');
const printed = manual.replace(/html$/, 'pdf');

/** Whether the PDF was printed from the text as it is now. */
export function isPrinted(): boolean {
  return readFileSync(printed, 'latin1').endsWith(describeSource());
}

/** Stands behind the end of the PDF, where its readers pass over comments. */
function describeSource(): string {
  return `% ${createHash('sha256').update(readFileSync(manual)).digest('hex')}\n`;
}

async function print(): Promise<void> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  await page.goto(pathToFileURL(manual).href);
  await page.pdf({ path: printed, preferCSSPageSize: true });
  await browser.close();
  appendFileSync(printed, `\n${describeSource()}`);
}

if (process.argv[1] === import.meta.filename && !isPrinted()) {
  await print();
}
