import { defer, identity, switchMap, tap } from 'rxjs';
import type { MonoTypeOperatorFunction, ObservableInput, OperatorFunction } from 'rxjs';

// Steps that cost nothing while their condition is off, such as traces. Nothing calls them yet.

/** Calls the callbacks for what passes, and passes everything on unchanged. */
export function tapIf<Value>(
  condition: boolean,
  onValue?: (value: Value) => void,
  onError?: (error: unknown) => void,
  onCompletion?: () => void,
): MonoTypeOperatorFunction<Value> {
  return condition ? tap({ next: onValue, error: onError, complete: onCompletion }) : identity;
}

/** Writes the text on the console for each value. */
export function logIf<Value>(condition: boolean, text: string): MonoTypeOperatorFunction<Value> {
  return tapIf(condition, () => console.log(text));
}

/** Goes on with the stream that the latest value is projected to. */
export function switchMapIf<Value, Projected = Value>(
  condition: boolean,
  project: (value: Value, index: number) => ObservableInput<Projected>,
): OperatorFunction<Value, Value | Projected> {
  return condition ? switchMap(project) : identity;
}

/** Runs the callback each time somebody starts to listen, before the source starts. */
export function tapOnSubscribe<Value>(callback: () => void): MonoTypeOperatorFunction<Value> {
  return (source) =>
    defer(() => {
      callback();
      return source;
    });
}
