/*
 * Wraps an Observable so that a small overlay with a status text is open while it runs. The
 * overlay comes from the service for the browser or for the phone, whichever Config.IS_WEB
 * selects.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { defer, finalize } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';
import { Config } from '#lib/shared/config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

@Component({
  selector: 'app-capture-keeping',
  imports: [TranslatePipe],
  template: `<p role="status">{{ 'capture_keeping' | translate }}</p>`,
  styles: 'p { margin: 0; padding: calc(2 * var(--space)); }',
  changeDetection: ChangeDetectionStrategy.Eager,
})
class KeepingComponent {}

/** Keeps the user from saving or leaving the form before what he has taken is in it. */
export function holdScreen<Value>(): MonoTypeOperatorFunction<Value> {
  // With defer the overlay opens on subscription, and each subscription gets its own, not one
  // shared from the time the operator was built.
  return (source) =>
    defer(() => {
      const service = Config.IS_WEB ? 'matDialog' : 'modalDialogService';
      const overlay = StaticServiceAccessor.getService(service).open(KeepingComponent, {
        data: null,
        label: StaticServiceAccessor.getService('translateService').instant('capture_keeping'),
      });
      // finalize runs on completion, on an error and on unsubscribing, so the overlay can't
      // outlast the source.
      return source.pipe(finalize(() => overlay.close()));
    });
}
