/*
 * Imports the dialog class only if NsDependencies holds none yet, and stores it there, so that a
 * later run, or a class set beforehand, needs no import.
 */
import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';
import type { PieceComponent } from '#lib/config-management/model/registries/kind-component';
import { NsDependencies } from '#variant/shared/ns-dependencies';

/** The viewer, for those who open it without knowing it. */
export const MEDIA_VIEWER = new ClassOnDemand<PieceComponent>(async () => {
  NsDependencies.dialogShowMediaComponent ??= (
    await import('./dialog-show-media.component')
  ).DialogShowMediaComponent;
  return NsDependencies.dialogShowMediaComponent as PieceComponent;
});
