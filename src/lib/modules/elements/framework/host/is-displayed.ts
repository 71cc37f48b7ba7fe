import { Config } from '#lib/shared/config';

/** Whether the value of its condition lets an element be seen. On a phone it takes a clear yes. */
export function isDisplayed(display: unknown): boolean {
  return Config.IS_WEB ? Boolean(display) : isClearYes(display);
}

/** Whether an element that its designer sees is hidden on every phone. */
export function isMissingOnPhones(display: unknown): boolean {
  return Boolean(display) && !isClearYes(display);
}

function isClearYes(display: unknown): boolean {
  return display === true || display === 'true';
}
