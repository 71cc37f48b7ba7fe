/*
 * Checks that requests share one measure of silence: an answer to any of them prolongs the wait of
 * the others. Subjects stand in for the requests, so the test decides when each is answered.
 */
import { HttpRequest, HttpResponse } from '@angular/common/http';
import type { HttpClient, HttpEvent } from '@angular/common/http';
import { Subject } from 'rxjs';
import { receive } from './receive';

afterEach(() => void vi.useRealTimers());

it('waits as long as anything arrives, and a minute more', () => {
  vi.useFakeTimers();
  const outcomes: unknown[] = [];
  const [first, second, third] = ['first', 'second', 'third'].map((name) => {
    const events = new Subject<HttpEvent<string>>();
    const http = { request: () => events } as unknown as HttpClient;
    receive<string>(http, new HttpRequest('GET', name)).subscribe({
      next: (body) => outcomes.push(body),
      error: (error: Error) => outcomes.push(`${name}: ${error.name}`),
    });
    return events;
  });
  for (const events of [first, second]) {
    vi.advanceTimersByTime(50_000);
    events.next(new HttpResponse({ body: 'answer' }));
    events.complete();
  }
  // Answers came at 50 s and 100 s, so the third request still waits at 159 s and fails at 160 s.
  vi.advanceTimersByTime(59_000);
  expect(outcomes).toEqual(['answer', 'answer']);
  vi.advanceTimersByTime(1_000);
  expect(outcomes).toEqual(['answer', 'answer', 'third: TimeoutError']);
  // Giving up also unsubscribes from the request itself.
  expect(third.observed).toBe(false);
});
