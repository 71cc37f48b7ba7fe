import type { DeviceProgram } from '#lib/synchronisation/testing/device-program';

/** A device as a test reaches it: every answer takes a while. */
export type Device = {
  [Name in keyof DeviceProgram]: (
    ...values: Parameters<DeviceProgram[Name]>
  ) => Promise<Awaited<ReturnType<DeviceProgram[Name]>>>;
} & {
  /** Of the page that it is, in a browser. */
  readonly origin?: string;
  /** Ends the application in the midst of its work; `start` begins it anew, with its data. */
  kill(): Promise<void>;
};
