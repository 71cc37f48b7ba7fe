/*
 * Registers the rotation action under the same name that its `className` returns.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { Rotation } from './rotation.action';

@NgModule({ providers: [provideAction('Rotation', Rotation)] })
export class RotationModule {}
