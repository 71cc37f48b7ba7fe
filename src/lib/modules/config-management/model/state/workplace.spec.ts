/*
 * Checks that a run keeps the project and database it began in while the present workplace moves
 * on. Each case starts from project orders with database ann and then opens others; getPlace reads
 * the workplace of whatever zone is running, so its text shows where a callback really runs.
 */
import { concatMap, defer, firstValueFrom, from, map, of, Subject, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import type { SqlDatabase } from '#platform';
import { StaticConfig } from './static-config';
import { Workplace } from './workplace';

const open = (name: string) => Workplace.current.openDatabase({ name } as SqlDatabase);
const getPlace = () => `${StaticConfig.configCode} ${Workplace.current.database?.name}`;
const load = (code: string) => {
  StaticConfig.config = { ...StaticConfig.getBaseEmpty(), code };
};

// The present workplace is static and outlives a test, so its project and database are set anew.
beforeEach(() => {
  load('orders');
  Workplace.leaveDatabase();
  open('ann');
});

it.each<[string, () => Observable<unknown>]>([
  ['a promise', () => from(Promise.resolve())],
  ['a timer', () => timer(1)],
  ['several waits', () => timer(1).pipe(concatMap(async () => Promise.resolve()))],
])('leads a run back to its own project and database after %s', async (_, wait) => {
  const places = Workplace.of({}).follow(defer(wait).pipe(map(getPlace)));
  // Subscribes at once, so the run begins before the switch below. This outer map runs behind
  // follow, back in the subscriber's own place, hence parts bob.
  const place = firstValueFrom(places.pipe(map((own) => [own, getPlace()])));
  load('parts');
  Workplace.leaveDatabase();
  open('bob');
  expect(await place).toEqual(['orders ann', 'parts bob']);
});

it('has a run about a form work where the form was opened', () => {
  const formData = {};
  // The copy shares ann's holder; opening bob gives the present workplace a new one and leaves
  // this untouched.
  Workplace.current.copy().keepFor(formData);
  open('bob');
  expect(Workplace.of({ formData }).database?.name).toBe('ann');
  expect(Workplace.of({}).database?.name).toBe('bob');
});

it('gives the first database to all who have waited for one', () => {
  Workplace.leaveDatabase();
  const [early, other] = [Workplace.of({}), Workplace.of({})];
  early.openDatabase({ name: 'ann' } as SqlDatabase);
  // The first opening filled the holder that both share. Now a database is present, so bob gets a
  // new holder and other keeps ann.
  early.openDatabase({ name: 'bob' } as SqlDatabase);
  expect([early, other].map(({ database }) => database?.name)).toEqual(['bob', 'ann']);
});

it('has everybody hear an event where he is himself', () => {
  const events = new Subject<void>();
  const heard: string[] = [];
  const listen = Workplace.hear(events).pipe(map(() => heard.push(getPlace())));
  listen.subscribe();
  Workplace.of({}).follow(listen).subscribe();
  open('bob');
  listen.subscribe();
  events.next();
  expect(heard).toEqual(['orders bob', 'orders ann', 'orders bob']);

  // Emitting inside a run changes nothing for the listeners: hear restores the zone each had when
  // subscribing.
  const tell = defer(() => of(events.next()));
  Workplace.of({}).follow(tell).subscribe();
  expect(heard.slice(3)).toEqual(['orders bob', 'orders ann', 'orders bob']);
});
