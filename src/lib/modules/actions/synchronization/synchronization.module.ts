import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { Synchronization } from './synchronization.action';

@NgModule({ providers: [provideAction('Synchronization', Synchronization)] })
export class SynchronizationModule {}
