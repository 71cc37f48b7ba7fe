import { Pipe } from '@angular/core';
import type { PipeTransform } from '@angular/core';

export interface KeyValue<Value> {
  key: string;
  value: Value;
}

/**
 * The entries or the values of a record, as a list. Who changes the record in place also flips a
 * flag, given as last argument, to have the list made again.
 */
@Pipe({ name: 'keys' })
export class KeysPipe implements PipeTransform {
  transform<Value>(record: Record<string, Value>, mode: 'values', flag?: unknown): Value[];
  transform<Value>(
    record: Record<string, Value>,
    mode?: 'keyValue',
    flag?: unknown,
  ): KeyValue<Value>[];
  transform<Value>(
    record: Record<string, Value>,
    mode = 'keyValue',
  ): KeyValue<Value>[] | Value[] | undefined {
    switch (mode) {
      case 'keyValue':
        return Object.entries(record).map(([key, value]) => ({ key, value }));
      case 'values':
        return Object.values(record);
      default:
        return undefined;
    }
  }
}
