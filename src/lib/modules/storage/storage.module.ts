import { NgModule } from '@angular/core';

/** The local data. Its services exist once for the whole application and need no providing. */
@NgModule()
export class StorageModule {}
