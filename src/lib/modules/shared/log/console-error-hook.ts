import { LogWriter } from '#variant/shared/log/log-writer';

type ConsoleError = typeof console.error & { replaced?: ConsoleError };

// A restart runs the library's code again in the same page: the hook of before gives way.
const previous: ConsoleError = (console.error as ConsoleError).replaced ?? console.error;

const hook: ConsoleError = (...values: unknown[]) => {
  previous(...values);
  LogWriter.writeLog('ConsoleError', values[0], values[1] || null);
};
hook.replaced = previous;
console.error = hook;
