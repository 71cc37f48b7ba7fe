import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { Link } from './link.action';

@NgModule({ providers: [provideAction('Link', Link)] })
export class LinkModule {}
