import { Config } from '#lib/shared/config';

/** Whether the value of its condition lets an element be seen. On a phone it takes a clear yes. */
export function isDisplayed(display: unknown): boolean {
  return Config.IS_WEB ? Boolean(display) : display === true || display === 'true';
}
