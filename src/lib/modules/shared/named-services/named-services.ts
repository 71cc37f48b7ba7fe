import type { Router } from '@angular/router';
import type { TranslateService } from '@ngx-translate/core';

/**
 * The running services by name. Each service adds itself to this table, in its own file, so that those
 * below can call it without importing it:
 *
 *     declare module '#lib/shared/named-services/named-services' {
 *       interface NamedServices {
 *         noteService: NoteService;
 *       }
 *     }
 */
export interface NamedServices {
  router: Router;
  translateService: TranslateService;
}

export type ServiceName = keyof NamedServices;
