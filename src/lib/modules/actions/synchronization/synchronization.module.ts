import { NgModule } from '@angular/core';
import { ClassOnDemand } from '#lib/config-management/registries/class-on-demand';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { Synchronization } from './synchronization.action';

const SYNC_RUN = new ClassOnDemand(async () => {
  const [{ SyncRunService }] = await Promise.all([
    import('#lib/synchronisation/run/sync-run.service'),
    import('#variant/actions/http/multip-part.service'),
  ]);
  return SyncRunService;
});

@NgModule({ providers: [provideAction('Synchronization', Synchronization, SYNC_RUN)] })
export class SynchronizationModule {}
