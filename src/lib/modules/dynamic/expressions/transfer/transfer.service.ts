import { Injectable } from '@angular/core';
import { Subject, defer, filter, identity, startWith } from 'rxjs';
import type { Observable } from 'rxjs';
import type { FlowData, PageData } from '#lib/config-forms/definitions/context';
import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Workplace } from '#lib/config-management/model/state/workplace';
import { deepMerge, isMergeable } from './deep-merge';
import type { DynamicEvent, FormUpdateEvent } from './dynamic-event';
import { EventStream } from './event-stream';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    transferService: TransferService;
  }
}

/** Carries data from page to page and events between what is on screen. */
@Injectable({ providedIn: 'root' })
export class TransferService {
  /** The page data being prepared for the next page. */
  data: Partial<PageData> = {};
  flowData: FlowData = {};

  private readonly events = new Subject<DynamicEvent>();
  private readonly formUpdates = new Subject<FormUpdateEvent>();
  /** What each form that is still there said last, the newest at the end. */
  private readonly lastFormUpdates = new Map<unknown, FormUpdateEvent>();

  /** Every event but "FormUpdate", for those who listen when it is sent. */
  readonly dynamicEvents = new EventStream<DynamicEvent>((listener) =>
    Workplace.hear(this.events).subscribe(listener),
  );
  /** "FormUpdate" events, beginning with the last one of a form that is still there. */
  readonly dynamicEventsFormUpdate = this.createFormUpdates(() => true);

  readonly closeModal = new Subject<void>();
  readonly closeDrawer = new Subject<void>();
  /** Decoded pages to show in the phone's side drawer. */
  readonly openDrawer = new Subject<PageBaseDefinition>();

  /** The "FormUpdate" events of one form, beginning with its last one while it is still there. */
  getFormUpdates(formId: string): Observable<FormUpdateEvent> {
    return this.createFormUpdates(({ data }) => data.formId === formId);
  }

  /** Takes the pending page data: the next call answers an empty record. */
  getPageData(): Partial<PageData> {
    const pageData = this.data;
    this.data = {};
    return pageData;
  }

  setData(data: Partial<PageData>): void {
    this.data = data;
  }

  getDataPreserve(): Partial<PageData> {
    return this.data;
  }

  addData(data: Partial<PageData>, keepExisting = true): Partial<PageData> {
    return addMembers(this.data, data, keepExisting);
  }

  /**
   * Removes what the pending page data hold at a dotted path. The records on the way are copied, since
   * the data may be those of an earlier page, which keeps its own.
   */
  removeInCompositeKey(path: string): void {
    const keys = path.split('.');
    const lastKey = keys.pop() as string;
    let record = this.data as Record<string, unknown>;
    for (const key of keys) {
      const present = record[key];
      if (!isMergeable(present)) {
        return;
      }
      record[key] = Array.isArray(present) ? [...present] : { ...present };
      record = record[key] as Record<string, unknown>;
    }
    delete record[lastKey];
  }

  /** Merges the value into the pending page data at a dotted path, and makes the records on the way. */
  addDataInCompositeKey(path: string, value: unknown): void {
    const keys = path.split('.');
    const lastKey = keys.pop() as string;
    let record = this.data as Record<string, unknown>;
    for (const key of keys) {
      if (!isMergeable(record[key])) {
        record[key] = {};
      }
      record = record[key] as Record<string, unknown>;
    }
    const present = record[lastKey];
    if (!isMergeable(present)) {
      // A variable that gives nothing leaves what is there.
      record[lastKey] = value ?? present ?? value;
    } else if (isMergeable(value)) {
      deepMerge(present, value);
    }
  }

  deepMerge<Target extends object>(target: Target, source: object): Target {
    return deepMerge(target, source);
  }

  addFlowData(
    flowName: string,
    variables: Record<string, unknown>,
    keepExisting = true,
  ): Record<string, unknown> {
    const flow = (this.flowData[flowName] ??= {});
    return addMembers(flow, variables, keepExisting);
  }

  getFlowData(): FlowData {
    return this.flowData;
  }

  setFlowData(flowData: FlowData): void {
    this.flowData = flowData;
  }

  /** The value of a flow variable, or null when the flow holds none at all. */
  readFlowData(flowName: string, variableName: string): unknown {
    const flow = this.flowData[flowName];
    return flow ? flow[variableName] : null;
  }

  /** Removes a variable, unless its value counts as unset, and the flow that it leaves empty. */
  removeInFlowData(flowName: string, variableName: string): void {
    const flow = this.flowData[flowName];
    if (!flow?.[variableName]) {
      return;
    }
    delete flow[variableName];
    if (Object.keys(flow).length === 0) {
      delete this.flowData[flowName];
    }
  }

  /** Delivers the event to all listeners before it returns. */
  sendDynamicEvent(event: DynamicEvent): void {
    if (event.type === 'FormUpdate') {
      this.forgetForm(event.data.form);
      this.lastFormUpdates.set(event.data.form, event);
      this.formUpdates.next(event);
    } else {
      this.events.next(event);
    }
  }

  /** Forgets the last "FormUpdate" of a form that is gone, lest a button elsewhere submit its data. */
  forgetForm(form: unknown): void {
    this.lastFormUpdates.delete(form);
  }

  isFormThere(form: unknown): boolean {
    return this.lastFormUpdates.has(form);
  }

  private createFormUpdates(
    isWanted: (event: FormUpdateEvent) => boolean,
  ): Observable<FormUpdateEvent> {
    return new EventStream<FormUpdateEvent>((listener) =>
      defer(() => {
        const last = [...this.lastFormUpdates.values()].filter(isWanted).at(-1);
        return Workplace.hear(this.formUpdates).pipe(
          filter(isWanted),
          last ? startWith(last) : identity,
        );
      }).subscribe(listener),
    );
  }

  closeAllModal(): void {
    console.log('closeAllModal');
    StaticConfig.currentPageSpecial.next(null);
    this.closeModal.next();
  }

  closeAllDrawer(): void {
    StaticConfig.currentPageSpecial.next(null);
    this.closeDrawer.next();
  }
}

function addMembers<Target extends object>(
  target: Target,
  source: Partial<Target>,
  keepExisting: boolean,
): Target {
  for (const key of Object.keys(source) as (keyof Target)[]) {
    if (!keepExisting || !Object.hasOwn(target, key)) {
      target[key] = source[key] as Target[keyof Target];
    }
  }
  return target;
}
