/** How long things take or stay, in milliseconds. */
export const TIMERS = {
  /** Until a modal that was told to close is gone. */
  modalClosing: 100,
  phoneToast: 3500,
  webToast: 4000,
} as const;
