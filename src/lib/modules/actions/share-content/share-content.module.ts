/*
 * Registers the share action under the same name that its `className` returns.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { ShareContent } from './share-content.action';

@NgModule({ providers: [provideAction('ShareContent', ShareContent)] })
export class ShareContentModule {}
