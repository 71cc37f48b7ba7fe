/*
 * Adds the phone's overlay service to the common list, behind all the others.
 */
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { COMMON_SERVICES } from './services.common';
import type { ServiceTokens } from './services.common';

export const SERVICES: ServiceTokens = { ...COMMON_SERVICES, modalDialogService: OverlayService };
