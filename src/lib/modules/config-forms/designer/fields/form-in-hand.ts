/** The form around a style field, which saves what is edited in it at once. */
export abstract class FormInHand {
  /** Saves the piece, together with the project's style classes. */
  abstract saveWithStyles(): void;
}
