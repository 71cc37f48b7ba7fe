/*
 * Sets web as the platform that tests of elements run on.
 */
import { Config } from '#lib/shared/config';

export const BUILD_PLATFORM = Config.PLATFORMS.WEB;
