/** Devices overlook a change that follows the last one within this many seconds. */
export const UNNOTICED_SECONDS = 30;

/** By how many seconds a device may date the same change otherwise when it has started again. */
export const CLOCK_ERROR = 2;

/**
 * How much later a change is dated that is made here: later than one that a device has just made, and is about to send
 * without knowing of this one. The device then finds this one in place of its own, and merges both.
 */
export const OWN_LEAD = CLOCK_ERROR + 1;
