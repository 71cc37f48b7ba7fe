/*
 * Checks which documents FilterService lets through, when it evaluates expressions and how it
 * fails for incomplete filters. A mock stands in for the expression service and runs each
 * expression with the context as its variables. The tests share a helper that sends three fixed
 * documents through the service and returns the names of those that pass.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import type { DocumentFilter } from '#lib/documents/document-types';
import { runExpression } from '#lib/dynamic/expressions/run-expression';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { FilterService } from './filter.service';

describe('FilterService', () => {
  // The spread copies the top level only, so a change inside a nested object would still reach
  // whoever passed the context.
  const getValue = vi.fn((expression: string, context: object) =>
    of(runExpression(`return ${expression}`, { ...context })),
  );

  beforeEach(() => {
    getValue.mockClear();
    StaticServiceAccessor.setService('evalService', { getValue });
  });

  async function filter(filters: DocumentFilter[], context: object = {}): Promise<unknown[]> {
    // Zero and null stand side by side to show that only null counts as empty. The last document
    // has no customer and no done, which read as undefined.
    const documents = [
      { name: 'xABCx', size: 5, done: 1, customer: { name: 'Ada' } },
      { name: 'ab', size: 0, done: 0, customer: { name: null } },
      { name: null, size: null },
    ];
    const passed = await firstValueFrom(
      TestBed.inject(FilterService).filterDocument(documents, filters, context),
    );
    return passed.map(({ name }) => name);
  }

  // Plain values are compared strictly, so the text '5' misses the number 5. A boolean result is
  // compared as text, so 'true' fits, and an evaluated true matches the 1 in done.
  it.each<{ filter: DocumentFilter; passed: unknown[] }>([
    { filter: { key: 'name', evalValue: '"abc"', valueAsLike: true }, passed: ['xABCx'] },
    { filter: { key: 'name', evalValue: '""', valueAsLike: true }, passed: ['xABCx', 'ab', null] },
    { filter: { evalKey: 'document.size', value: '_notNull' }, passed: ['xABCx', 'ab'] },
    { filter: { evalKey: 'document.size', value: 0 }, passed: ['ab'] },
    { filter: { evalKey: 'document.size', value: '5' }, passed: [] },
    { filter: { evalKey: 'document.size > 3', value: 'true' }, passed: ['xABCx'] },
    { filter: { key: 'done', evalValue: 'true' }, passed: ['xABCx'] },
    { filter: { key: 'customer__name', evalValue: '"Ada"' }, passed: ['xABCx'] },
    { filter: { evalKeyWithoutDocument: '"na" + "me"', evalValue: '"ab"' }, passed: ['ab'] },
  ])('$filter', async ({ filter: tested, passed }) => {
    expect(await filter([tested])).toEqual(passed);
  });

  it('asks a filter only when the document passed those before it', async () => {
    const filters = [
      { evalKey: 'document.size', value: 5 },
      { evalKey: 'document.name.length', value: 5 },
    ];
    expect(await filter(filters)).toEqual(['xABCx']);
    // The first filter is asked for all three documents and the second only for the one of size 5,
    // hence 3 + 1. Asking it for the document without a name would throw.
    expect(getValue).toHaveBeenCalledTimes(4);
  });

  it('hands expressions a context of their own, without its view container', async () => {
    const container: Record<string, unknown> = {};
    // A container that holds itself would make JSON.stringify throw if it were not left out.
    container['self'] = container;
    const context = { OriginVcRef: container, entry: { size: 5 } };
    // Gives 5 and raises the size in the copy to 6. As each document has its own copy, the
    // caller's entry stays at 5.
    const isSameSize = { key: 'size', evalValue: 'entry.size++' };
    expect(await filter([isSameSize], context)).toEqual(['xABCx']);
    expect(context.entry.size).toBe(5);
  });

  it.each([
    { tested: { evalValue: '1' }, message: 'should have evalKey, evalKeyWithoutDocument or key' },
    {
      tested: { evalKey: '1' },
      message: 'should have evalValue, evalValueWithoutDocument or value',
    },
  ])('fails for an incomplete filter: $message', async ({ tested, message }) => {
    // The error comes through the observable, and firstValueFrom makes a rejection of it.
    await expect(filter([tested])).rejects.toThrow(message);
  });
});
