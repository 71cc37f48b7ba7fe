import { inject } from '@angular/core';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';

/** A setting that is read and written as a whole. */
export class StoredSetting<Value> {
  private readonly accessStore = inject(AccessStoreService);
  private readonly updateStore = inject(UpdateStoreService);

  constructor(private readonly key: string) {}

  /** What stands there, whoever wrote it, or what was read or written here last. Null when it is damaged. */
  read(reload = true): Value | null {
    try {
      return this.accessStore.getConfigData<Value>(this.key, 'static', reload) ?? null;
    } catch (failure) {
      console.error(`The setting ${this.key} is not readable`, failure);
      return null;
    }
  }

  write(value: Value): void {
    this.updateStore.setConfigData(this.key, value, true);
  }
}
