import type * as rxjs from 'expression-rxjs';
import type * as rxjsOperators from 'expression-rxjs/operators';

/**
 * RxJS as expressions name it. The player uses a part of it; the whole comes for the projects whose
 * expressions ask for it, since every first start would wait for it.
 */
export const expressionLibraries: {
  rxjs?: typeof rxjs;
  rxjsOperators?: typeof rxjsOperators;
} = {};

export async function fetchExpressionLibraries(): Promise<void> {
  [expressionLibraries.rxjs, expressionLibraries.rxjsOperators] = await Promise.all([
    import('expression-rxjs'),
    import('expression-rxjs/operators'),
  ]);
}

/** Whether an expression somewhere in the stored configuration needs libraries that are not there yet. */
export function lacksLibraries(stored: unknown): boolean {
  return !expressionLibraries.rxjsOperators && mentionsRxjs(stored);
}

function mentionsRxjs(value: unknown): boolean {
  return typeof value === 'object' && value !== null
    ? Object.values(value).some(mentionsRxjs)
    : typeof value === 'string' && value.includes('rxjs');
}
