/** The values were refused. They are still in the form, and can be submitted again. */
export class FailedWrite extends Error {}
