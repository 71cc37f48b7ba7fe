/** How time passes in a run. */
export interface Time {
  /** How long a request may be on its way, in milliseconds. */
  readonly longestWay: number;
  /** Likewise for one that brings something: some back ends take their time before they store it. */
  readonly longestWayIn: number;
  /** Whether requests take their time by themselves. Otherwise the back end lets them wait. */
  readonly isOnRequests: boolean;
  wait(milliseconds: number): Promise<void>;
  /** Does the work, with all its clocks, while this time passes. */
  during(work: () => Promise<void>): Promise<void>;
}

/** That of the clock on the wall, for devices in other processes. */
export const REAL_TIME: Time = {
  longestWay: 30,
  longestWayIn: 30,
  isOnRequests: false,
  wait: (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
  during: (work) => work(),
};
