/** What devices in this process take from `deviceGlobals`: their time may be another than that of the process. */
export const DEVICE_GLOBALS = [
  'fetch',
  'setTimeout',
  'clearTimeout',
  'setInterval',
  'clearInterval',
] as const;

type DeviceGlobals = Record<(typeof DEVICE_GLOBALS)[number], (...values: never[]) => unknown>;

/** Hands them out from now on. */
export function setDeviceGlobals(deviceGlobals: DeviceGlobals): void {
  Object.assign(globalThis, { deviceGlobals });
}
