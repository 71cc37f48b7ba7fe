/*
 * Adds OverlayService as matDialog behind the common services, so it is created last.
 */
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { COMMON_SERVICES } from './services.common';
import type { NamedServices } from './services.common';

export const SERVICES: NamedServices = { ...COMMON_SERVICES, matDialog: OverlayService };
