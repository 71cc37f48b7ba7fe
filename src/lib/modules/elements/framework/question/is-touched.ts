/**
 * Whether the device is used by touch. An iPhone stores the present day or time as soon as the picker of an
 * empty field opens, so only a tap on the field itself may open one.
 */
export const IS_TOUCHED = globalThis.matchMedia?.('(pointer: coarse)').matches;
