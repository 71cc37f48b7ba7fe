import { StaticConfig } from '#lib/config-management/model/state/static-config';

/** Where a phone keeps the pictures and videos of the project's documents. */
export function getMediaFolder(): string {
  return `MEDIA_${StaticConfig.configCode}`;
}
