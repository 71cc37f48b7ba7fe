import type { Action } from '#lib/config-forms/definitions/action';
import type { Context } from '#lib/config-forms/definitions/context';

/** These lead the user somewhere, or concern what is open over his page. */
const SCREEN_ACTIONS = [
  'Link',
  'ExitApp',
  'OpenModal',
  'CloseModal',
  'OpenDrawer',
  'CloseDrawer',
  'TakePicture',
  'TakeVideo',
  'ScanBarcode',
  'ShareContent',
];

/** The user's present visit to a page, with all that opens over it. */
let visit = {};
/** Where each run has begun, or has brought its user. */
const visitsOfRuns = new WeakMap<Context, object>();

/** Called as soon as another page is asked for, which may take a while to open. */
export function beginVisit(): void {
  visit = {};
}

/** Has the run belong to the present visit. */
export function joinVisit(run: Context): void {
  visitsOfRuns.set(run, visit);
}

/** The same for a run that begins, unless another one has begun it. */
export function noteVisit(run: Context): void {
  if (!visitsOfRuns.has(run)) {
    joinVisit(run);
  }
}

/** That of the run, or the present one. */
export function getVisit(run?: Context): object {
  return (run && visitsOfRuns.get(run)) ?? visit;
}

/** Whether the user has gone on since, without the run. */
export function hasUserLeft(run: Context): boolean {
  return getVisit(run) !== visit;
}

/** Whether an action would disturb the user where he is now. */
export function isOutOfPlace({ className }: Action, run: Context): boolean {
  return hasUserLeft(run) && SCREEN_ACTIONS.includes(className);
}
