/** The screen of a browser turns by itself. */
export function rotate(_type: string | null): void {}
