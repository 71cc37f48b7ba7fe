/*
 * Provides the Link class as an action under the name 'Link'.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { Link } from './link.action';

@NgModule({ providers: [provideAction('Link', Link)] })
export class LinkModule {}
