/*
 * Registers the Synchronization action, with its service loaded on demand through dynamic imports.
 */
import { NgModule } from '@angular/core';
import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { Synchronization } from './synchronization.action';

const SYNC_RUN = new ClassOnDemand(async () => {
  // Both modules load in parallel and the class is answered when both are there; the second one's
  // exports are not used here.
  const [{ SyncRunService }] = await Promise.all([
    import('#lib/synchronisation/run/sync-run.service'),
    import('#variant/actions/framework/http/multip-part.service'),
  ]);
  return SyncRunService;
});

@NgModule({ providers: [provideAction('Synchronization', Synchronization, SYNC_RUN)] })
export class SynchronizationModule {}
