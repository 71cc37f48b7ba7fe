import { Pipe } from '@angular/core';
import type { PipeTransform } from '@angular/core';

/**
 * Sorts the list itself by the values of its items. The last key decides, the ones before it break
 * its ties; a key may lead into the item with dots.
 */
@Pipe({
  name: 'orderByPipe',
  // Items get another order while the list stays the same.
  pure: false,
})
export class OrderByPipe implements PipeTransform {
  transform<List extends unknown[] | null | undefined>(list: List, ...keys: string[]): List {
    if (!list) {
      return list;
    }
    const paths = (keys.length > 0 ? keys : ['order']).map((key) => key.split('.')).reverse();
    const compare = (one: unknown, other: unknown) => compareItems(one, other, paths);
    // Each check of the view comes here, mostly with a list in order.
    if (list.some((item, index) => index > 0 && compare(list[index - 1], item) > 0)) {
      list.sort(compare);
    }
    return list;
  }
}

function compareItems(one: unknown, other: unknown, paths: readonly string[][]): number {
  for (const path of paths) {
    const order = compareValues(readValue(one, path), readValue(other, path));
    if (order !== 0) {
      return order;
    }
  }
  return 0;
}

function readValue(item: unknown, path: readonly string[]): unknown {
  let value = item;
  for (const name of path) {
    value = (value as Record<string, unknown> | null | undefined)?.[name];
  }
  return toNumberIfNumeric(value);
}

/** Orders typed into a form are texts. */
function toNumberIfNumeric(value: unknown): unknown {
  return typeof value === 'string' && value.trim() !== '' && Number.isFinite(Number(value))
    ? parseFloat(value)
    : value;
}

/** Values of different kinds and missing ones count as equal. */
function compareValues(one: unknown, other: unknown): number {
  if (typeof one !== typeof other || one === null || other === null) {
    return 0;
  }
  if ((one as number) < (other as number)) {
    return -1;
  }
  return (one as number) > (other as number) ? 1 : 0;
}
