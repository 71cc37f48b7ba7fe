/** How time passes in a run. */
export interface Time {
  /** How long the back end lets each request wait, in milliseconds. */
  readonly longestDelay: number;
  wait(milliseconds: number): Promise<void>;
  /** Does the work, with all its clocks, while this time passes. */
  during(work: () => Promise<void>): Promise<void>;
}

/** That of the clock on the wall, for devices in other processes. */
export const REAL_TIME: Time = {
  longestDelay: 30,
  wait: (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
  during: (work) => work(),
};
