/*
 * Checks when ConfigHttpService repeats a request and what the second attempt carries. The
 * connection made here changes the token when it renews the session, so the header of a request
 * tells whether it was built before or after. Each test sends through remove, then plays the
 * server with answer.
 */
import { HttpHeaders } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigHttpService } from './config-http.service';
import { ConnectionService } from './connection.service';
import { SERVER, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

let designer: Witness;
let http: ConfigHttpService;
let token: string;
let canRenew: boolean;

beforeEach(() => {
  token = 'old';
  canRenew = true;
  const connection: Partial<ConnectionService> = {
    getConfigAccessHeaders: () => new HttpHeaders({ Authorization: token }),
    // The token changes on subscription, not on the call, so it stays old unless the renewal is
    // really carried out.
    renewSession: () =>
      defer(() => {
        token = 'new';
        return canRenew ? of(undefined) : throwError(() => new Error('no user'));
      }),
  };
  designer = startDesigner({ provide: ConnectionService, useValue: connection });
  http = TestBed.inject(ConfigHttpService);
});

/**
 * The returned object is still empty and fills once a request has been answered.
 */
function remove(): { status?: number; error?: unknown } {
  const seen: { status?: number; error?: unknown } = {};
  http.delete(`${SERVER}/x`, { body: { configId: '1' }, params: { tag: 'a b' } }).subscribe({
    next: ({ status }) => (seen.status = status),
    error: (error) => (seen.error = error),
  });
  return seen;
}

/**
 * Fails unless exactly one matching request is open, with the space of the tag encoded.
 */
function answer(status: number) {
  const request = designer.http.expectOne(`${SERVER}/x?tag=a%20b`);
  if (status === 0) {
    request.error(new ProgressEvent('error'));
  } else {
    request.flush({}, { status, statusText: '-' });
  }
  return [request.request.headers.get('Authorization'), request.request.body];
}

it.each([0, 401])('sends a request again, whole and with a new token, after %s', (status) => {
  const seen = remove();
  // The order matters: the second request exists only after the first has been refused.
  expect([answer(status), answer(200)]).toEqual([
    ['old', { configId: '1' }],
    ['new', { configId: '1' }],
  ]);
  expect(seen).toEqual({ status: 200 });
});

it.each([
  { name: 'twice at most', statuses: [401, 401] },
  { name: 'once when the token is not at fault', statuses: [403] },
])('asks $name', ({ statuses }) => {
  const seen = remove();
  statuses.forEach(answer);
  // Fails if a further request is still open.
  designer.http.verify();
  expect(seen.error).toMatchObject({ status: statuses.at(-1) });
});

it('does not ask again without a session', () => {
  canRenew = false;
  const seen = remove();
  answer(401);
  designer.http.verify();
  // The failure of the renewal reaches the caller in place of the 401.
  expect(seen.error).toEqual(new Error('no user'));
});
