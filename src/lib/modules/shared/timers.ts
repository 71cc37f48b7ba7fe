/** How long things take or stay, in milliseconds. */
export const TIMERS = {
  /** Until a modal that was told to close is gone. */
  modalClosing: 100,
  /** Until a part of the application that did not arrive is asked for again. */
  kindRetry: 10_000,
  phoneToast: 3500,
  webToast: 4000,
  /** Each step of the import of an older database. */
  importToast: 4000,
  /** Lets the page finish its own work before an action changes what it shows. */
  beforeDynamicData: 100,
  /** A press that lasts this long is no tap any more. */
  longPress: 500,
  /** Between the two presses of a double tap. */
  doubleTap: 400,
  /** How long the scanner shows what it has read. */
  scannedCode: 500,
  longestVideo: 30_000,
  shareNotice: 5000,
  /** The longest that a page which opens waits for what the device holds. */
  firstPaint: 200,
  /** Lets a phone show the page before a list on it reads its rows. */
  phoneListStart: 10,
  /** Lets the form show before its drop-downs read their lists. */
  dropDownStart: 10,
  /** After this long without a byte from anywhere, an awaited answer is lost. */
  longestSilence: 60_000,
  /** After this long without a pause, a form that saves by itself does so. */
  longestTyping: 10_000,
  /** After this long the next save of a form doesn't wait for the one before it any more. */
  longestSave: 60_000,
  /** How long a way out waits for a form that saves by itself, which may go on behind the next page. */
  lastSave: 1000,
  /** After this long a value that may change counts as the one to use. */
  lastingValue: 100,
  /** Before each try to find out what became of documents that have left. */
  beforeLostAnswers: [0, 1000, 3000],
  /** How often a synchronisation asks whether it is still for the same user. */
  userCheck: 1000,
  /** How often a long synchronisation tells how far it is. */
  progress: 1000,
  liveRetry: 1000,
  /** How long a phone that follows live edits waits for an answer before it asks again. */
  liveAnswer: 10_000,
  codePackageToast: 8000,
  /** Says what was not exchanged, beside what the project says. */
  syncToast: 10_000,
  /** Says that nothing can be kept. */
  storageToast: 8000,
  /** How long the start waits for a silent server when it can do without. */
  startWithoutServer: 3000,
  /** From a launch of tests until the phone on which they run is there. */
  testEmulator: 30_000,
  /** How often the designer asks how far launched tests are. */
  testBuildLookup: 5000,
  /** From a push until the designer makes sure that it arrived. */
  consistencyCheck: 120_000,
  /** How long a sign-in waits for a silent server before it asks the users that the device remembers. */
  signIn: 10_000,
} as const;
