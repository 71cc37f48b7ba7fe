/*
 * Turns the "SyncUpdate" events of the page into two fields, whether the bar shows and how far it
 * is. It listens from init until destroy, and other events pass by without effect.
 */
import { Directive, inject } from '@angular/core';
import type { OnInit } from '@angular/core';
import { Subscription } from 'rxjs';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { BlockAbstract } from '#lib/elements/framework/block-abstract';
import type { SynchroEmbedded } from './synchro-embedded.definition';

/** Stays hidden until a synchronisation says how far it is, and again once an action asks for that. */
@Directive()
export abstract class SynchroEmbeddedCommonComponent
  extends BlockAbstract<SynchroEmbedded>
  implements OnInit
{
  display = false;
  /** A share of 100. */
  globalProgress = 0;

  private readonly transferService = inject(TransferService);
  private listening = Subscription.EMPTY;

  ngOnInit(): void {
    this.listening = this.transferService.dynamicEvents.subscribe((event) =>
      event.type === 'SyncUpdate' ? this.handle(event.data) : undefined,
    );
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.listening.unsubscribe();
  }

  close(): void {
    this.display = false;
  }

  private handle(data: Extract<DynamicEvent, { type: 'SyncUpdate' }>['data']): void {
    const { listenToSynchroId } = this.elementDefinition;
    // Two shapes share this event type. A request with `show` concerns every bar whatever its id,
    // and `show: true` changes nothing: only progress opens the bar.
    if ('show' in data) {
      if (!data.show) {
        this.close();
      }
    } else if (listenToSynchroId === 'all' || listenToSynchroId === data.actionId) {
      // Each matching progress opens the bar again, even after `close`, so 45 that arrives after a
      // hide shows 45.
      this.display = true;
      this.globalProgress = data.synchroState.globalProgress;
    }
  }
}
