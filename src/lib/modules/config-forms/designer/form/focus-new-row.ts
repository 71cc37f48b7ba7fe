import { afterNextRender } from '@angular/core';
import type { Injector } from '@angular/core';

/** Goes to the row that a list has just got, maybe out of sight: to its heading, or else its first field. */
export function focusNewRow(list: Element, injector: Injector): void {
  const focus = () => {
    const row = [...list.children].findLast((child) => child.matches('article'));
    const heading = row?.querySelector<HTMLElement>(':scope > header > .fold');
    const field = 'input:not([type=checkbox]), select, textarea';
    (heading ?? row?.querySelector<HTMLElement>(field))?.focus();
  };
  afterNextRender(focus, { injector });
}
