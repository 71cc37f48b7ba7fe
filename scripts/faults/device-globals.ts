/** What devices in this process take from `deviceGlobals`: their time may be another than that of the process. */
export const DEVICE_GLOBALS = [
  'fetch',
  'setTimeout',
  'clearTimeout',
  'setInterval',
  'clearInterval',
] as const;

type DeviceGlobals = Record<(typeof DEVICE_GLOBALS)[number], (...values: never[]) => unknown>;

declare global {
  var deviceGlobals: DeviceGlobals;
}

/** Hands them out from now on. */
export function setDeviceGlobals(deviceGlobals: DeviceGlobals): void {
  Object.assign(globalThis, { deviceGlobals });
}

/** Begins the life of an application, and answers how to end it: nothing happens any more that it has planned. */
export function beginLife(): () => void {
  const { deviceGlobals } = globalThis;
  const timers: unknown[] = [];
  const note =
    (name: 'setTimeout' | 'setInterval') =>
    (...plan: unknown[]): unknown => {
      const timer: unknown = Reflect.apply(deviceGlobals[name], null, plan);
      timers.push(timer);
      return timer;
    };
  setDeviceGlobals({
    ...deviceGlobals,
    setTimeout: note('setTimeout'),
    setInterval: note('setInterval'),
  });
  return () => {
    timers.forEach((timer) => void Reflect.apply(deviceGlobals.clearTimeout, null, [timer]));
    setDeviceGlobals(deviceGlobals);
  };
}
