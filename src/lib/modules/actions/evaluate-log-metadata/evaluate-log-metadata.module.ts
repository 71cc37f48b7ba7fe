import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { EvaluateLogMetadata } from './evaluate-log-metadata.action';

@NgModule({ providers: [provideAction('EvaluateLogMetadata', EvaluateLogMetadata)] })
export class EvaluateLogMetadataModule {}
