// Colours the console of the phone, where the application's lines stand among those of the system.

const RESET = '\x1b[0m';
const BLACK = '\x1b[30m';
const FAINT = '\x1b[2m';
const RED = '\x1b[31m';
const GREEN = '\x1b[32m';
const BLUE = '\x1b[34m';
const MAGENTA = '\x1b[35m';
const CYAN = '\x1b[36m';

// A restart runs the library's code again in the same page.
if (!('logColor' in console)) {
  colorLevel('log', CYAN);
  colorLevel('warn', MAGENTA);
  colorLevel('error', RED);
  console.groupCollapsed = console.group;
  Object.assign(console, {
    logIos: createPrinter('log', `${FAINT}IOS EVENT:           `),
    logAndroid: createPrinter('log', `${GREEN}ANDROID EVENT:     `),
    logPlatform: createPrinter('log', `${BLUE}PLATFORM EVENT: `),
    logColor: createPrinter('log', CYAN),
    errorColor: createPrinter('error', RED),
    warnColor: createPrinter('warn', MAGENTA),
  });
}

function colorLevel(level: 'log' | 'warn' | 'error', color: string): void {
  const print = console[level];
  const tag = level.toUpperCase();
  console[level] = (...values: unknown[]) => print(BLACK + color, tag, RESET, ...values);
}

function createPrinter(level: 'log' | 'warn' | 'error', start: string): (text: string) => void {
  return (text) => console[level](`${start}${text}${RESET}`);
}

export {};
