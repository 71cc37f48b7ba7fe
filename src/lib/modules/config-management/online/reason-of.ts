import type { HttpErrorResponse } from '@angular/common/http';

/** What the server says of its refusal, to put behind a notice. */
export function reasonOf({ error }: HttpErrorResponse): string {
  const { message } = (error ?? {}) as { message?: string };
  return message ? ` (${message})` : '';
}
