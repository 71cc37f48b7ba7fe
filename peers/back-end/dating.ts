/** Devices overlook a change that follows the last one within this many seconds. */
export const UNNOTICED_SECONDS = 30;

/** By how many seconds a device may date the same change otherwise when it has started again. */
export const CLOCK_ERROR = 2;
