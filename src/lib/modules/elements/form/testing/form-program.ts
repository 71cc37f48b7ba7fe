import type { DeviceSettings } from '#lib/synchronisation/testing/device-program';

/** What somebody has entered into a form, or what is stored of it. */
export interface FormAnswers {
  name: string;
  note: string;
  /** What the pictures show. */
  photos: string[];
}

export interface FormSettings extends DeviceSettings {
  /** How long what follows a save takes, in milliseconds; without one it never ends. */
  exchange?: number;
}

/** What a test asks of an application without screens that shows a form which saves by itself. */
export interface FormProgram {
  start(settings: FormSettings): Promise<void>;
  /** Shows the stored document, or a new one when there is none. */
  open(): Promise<void>;
  enter(answers: FormAnswers): void;
  /** Presses "Finish", unless its last run still goes on. */
  press(): void;
  /** Goes on to another page. */
  leave(): void;
  /** Ends the application in the midst of its work. */
  kill(): void;
  readAnswers(): Promise<FormAnswers[]>;
  erase(): Promise<void>;
}
