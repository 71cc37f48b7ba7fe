import { Observable, Subscriber, tap } from 'rxjs';
import type { Observer, Operator, Subscription } from 'rxjs';

/**
 * A stream whose listener hears nothing more once its callback has thrown; the application's error
 * handler gets the error. RxJS alone would go on calling. Streams piped from this one behave alike.
 */
export class EventStream<Event> extends Observable<Event> {
  override lift<Result>(operator?: Operator<Event, Result>): Observable<Result> {
    const piped = new EventStream<Result>();
    piped.source = this;
    piped.operator = operator;
    return piped;
  }

  override subscribe(
    listener?: Partial<Observer<Event>> | ((event: Event) => void) | null,
  ): Subscription {
    // An operator listens on behalf of the callback at the end of the pipe.
    if (listener instanceof Subscriber) {
      return super.subscribe(listener);
    }
    // As a step of the pipe, a callback that throws ends the stream.
    return new Observable<Event>((subscriber) => super.subscribe(subscriber))
      .pipe(tap(listener ?? undefined))
      .subscribe();
  }
}
