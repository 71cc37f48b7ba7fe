// Comes before the application. Whatever ends a wait, be it a promise, a timer or an event, runs in the zone that
// began to wait, so that the page is checked afterwards. Native `await` passes by here: the builder writes it as
// calls of `then`, because this file stands under `polyfills`. So do listeners set as properties (`onload = …`).

/** What a callback belongs to. */
export interface TaskZone {
  run<Outcome>(callback: () => Outcome): Outcome;
  /** Tells of an error itself: nobody else waits for the callback. */
  runGuarded<Outcome>(callback: () => Outcome): Outcome;
  /** Something may go on as soon as the code that runs now is done. */
  expectMore(): void;
}

declare global {
  /** The zone of the code that runs now, if it has one. */
  var taskZone: TaskZone | null | undefined;
}

type Callback = (this: unknown, ...parameters: unknown[]) => unknown;

function followPromises(): void {
  const { then } = Promise.prototype;
  const follow = (zone: TaskZone, reaction: unknown): unknown =>
    typeof reaction === 'function'
      ? (outcome: unknown) => {
          zone.expectMore();
          return zone.run(() => reaction(outcome));
        }
      : reaction;
  Promise.prototype.then = function (this: Promise<unknown>, ...reactions: unknown[]) {
    const zone = globalThis.taskZone;
    zone?.expectMore();
    return then.apply(
      this,
      (zone ? reactions.map((each) => follow(zone, each)) : reactions) as never,
    );
  } as typeof then;
  globalThis.queueMicrotask = (callback) => void Promise.resolve().then(callback);
}

function followTimers(): void {
  for (const name of ['setTimeout', 'setInterval', 'requestAnimationFrame'] as const) {
    const start = globalThis[name] as (callback: Callback, ...others: unknown[]) => number;
    const startFollowed: typeof start = (callback, ...others) => {
      const zone = globalThis.taskZone;
      const follower: Callback = (...parameters) => {
        zone?.expectMore();
        return zone?.runGuarded(() => callback(...parameters));
      };
      return start(zone ? follower : callback, ...others);
    };
    Object.assign(globalThis, { [name]: startFollowed });
  }
}

/** Stands in the place of a listener. */
class ListenerFollower implements EventListenerObject {
  /** The one that added the listener last: an application that starts again may add the same. */
  zone!: TaskZone;

  constructor(private readonly listener: EventListenerOrEventListenerObject) {}

  handleEvent(event: Event): void {
    const { listener } = this;
    // An answer of the browser often ends a promise. Code that clicks on an element sees at once what that changes.
    if (event.isTrusted && !(event.target instanceof Node)) {
      this.zone.expectMore();
    }
    this.zone.runGuarded(() =>
      typeof listener === 'function'
        ? listener.call(event.currentTarget, event)
        : listener.handleEvent(event),
    );
  }
}

function followEvents(): void {
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  // One for each listener: who adds it twice is told once, and who removes it finds it.
  const followers = new WeakMap<object, ListenerFollower>();
  EventTarget.prototype.addEventListener = function (type, listener, options) {
    const zone = globalThis.taskZone;
    if (!zone || !listener) {
      addEventListener.call(this, type, listener, options);
      return;
    }
    const follower = followers.get(listener) ?? new ListenerFollower(listener);
    follower.zone = zone;
    followers.set(listener, follower);
    addEventListener.call(this, type, follower, options);
  };
  EventTarget.prototype.removeEventListener = function (type, listener, options) {
    removeEventListener.call(this, type, listener, options);
    removeEventListener.call(this, type, (listener && followers.get(listener)) ?? null, options);
  };
}

if (globalThis.taskZone === undefined) {
  globalThis.taskZone = null;
  followPromises();
  followTimers();
  followEvents();
}
