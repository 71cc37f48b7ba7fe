import { afterNextRender } from '@angular/core';
import type { Injector } from '@angular/core';

/** Puts the cursor into the first field of the row that a list of open rows has just got. */
export function focusNewRow(list: Element, injector: Injector): void {
  const focus = () => {
    const row = [...list.children].findLast((child) => child.matches('article'));
    row?.querySelector<HTMLElement>('input:not([type=checkbox]), select, textarea')?.focus();
  };
  afterNextRender(focus, { injector });
}
