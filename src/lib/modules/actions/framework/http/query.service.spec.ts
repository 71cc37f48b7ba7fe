/*
 * Checks what the query service sends and what it emits: headers, addresses, parts, parsed replies
 * and failures. A test usually creates a service, queues an answer, subscribes and then reads the
 * recorded requests. The expected headers rely on ann and secret being the credentials that a new
 * service starts with. The tests share one spy on console.error, which is emptied before each of
 * them so that logged text can be searched.
 */
import { firstValueFrom, of } from 'rxjs';
import { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { QueryService } from '#variant/actions/framework/http/query.service';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { useBackEnd } from './testing/back-end';
import { createQueryService } from './testing/create-query-service';

useTestPlatform();
const backEnd = useBackEnd();
const log = vi.spyOn(console, 'error');
beforeEach(() => void log.mockReset().mockImplementation(() => undefined));
afterAll(() => log.mockRestore());

it('reads with the credentials, the configured headers and the parameters', async () => {
  // The value is evaluated, so '6 * 7' arrives as '42'. Neither X-Key nor Authorization is
  // configured here, so both get the basic credentials.
  const headers = [{ key: 'X-Total', value: '6 * 7', evaluate: true }];
  const query = createQueryService({
    apiHeader: new ApiHeader({ authenticationKey: 'X-Key', headers }),
  });
  const parameters = [
    { key: 'global_update', value: true },
    { key: 'local_document_update', value: 0 },
  ];
  await backEnd.play({ text: '[]' });
  // The address is encoded as it stands: the space becomes %20 and the percent sign of the
  // existing %20 becomes %25, which gives %2520. Callers must therefore pass it unencoded.
  expect(await firstValueFrom(query.get(`${backEnd.url}/my visits%20`, parameters))).toEqual([]);
  const basic = `Basic ${btoa('ann:secret')}`;
  expect(await backEnd.getRequests()).toMatchObject([
    {
      method: 'GET',
      url: '/back-end/test/my%20visits%2520?global_update=true&local_document_update=0',
      headers: { authorization: basic, 'x-key': basic, 'x-total': '42' },
    },
  ]);
});

it('sends a changed document in parts, to the address of its row', async () => {
  const query = createQueryService({ bucketNameS3: 'bucket', pathFileS3: 'photos/' });
  await backEnd.play({ text: '{"id": 12}' });
  // Texts and numbers are sent, and a list without media goes as one JSON text; the boolean, the
  // null and the plain object are left out.
  const document = { name: 'a', count: 3, done: true, note: null, list: [1, 2], site: {} };
  const reply = await firstValueFrom(query.putMultipart(`${backEnd.url}/visits/`, 12, document));
  expect(reply).toEqual({ id: 12 });
  const [{ method, url, body }] = await backEnd.getRequests();
  expect([method, url]).toEqual(['POST', '/back-end/test/visits/12']);
  // Comparing entries also checks the order: the document's fields first, then the two settings.
  expect(Object.entries(body as DocumentRecord)).toEqual([
    ['name', 'a'],
    ['count', '3'],
    ['list', '[1,2]'],
    ['bucketNameS3', 'bucket'],
    ['path', 'photos/'],
  ]);
});

it('reads a key with all its digits', async () => {
  const query = createQueryService();
  // This is 2^53 + 1, which a JavaScript number can't hold: it would be rounded to
  // 9007199254740992. The key is therefore expected as a string.
  await backEnd.play({ text: '[{"id": 9007199254740993}]' });
  const visits = `${backEnd.url}/visits`;
  const documents = [{ id: '9007199254740993' }];
  expect(await firstValueFrom(query.get(visits))).toEqual(documents);
  expect(await firstValueFrom(query.postMultipart(visits, { name: 'a' }))).toEqual(documents);
});

it('has sent a changed document when the back end takes it without a word', async () => {
  const query = createQueryService();
  // An empty text is no valid JSON; the service parses 'null' in its place and so emits null
  // instead of failing.
  await backEnd.play({ text: '' });
  const reply = firstValueFrom(query.putMultipart(`${backEnd.url}/visits/`, 12, { name: 'a' }));
  await expect(reply).resolves.toBeNull();
});

// The row is added only after a closing slash, and encoded, so that 'a/b?' stays one segment of
// the path.
it.each([
  ['visits', 12, 'visits'],
  ['visits/', 'a/b?', 'visits/a%2Fb%3F'],
])('completes the address %s for the row %s', async (url, id, completed) => {
  const query = createQueryService();
  await backEnd.play({ text: '{}' });
  await firstValueFrom(query.put(`${backEnd.url}/${url}`, id, { name: 'a' }));
  expect(await backEnd.getRequests()).toMatchObject([
    { method: 'PUT', url: `/back-end/test/${completed}`, body: { name: 'a' } },
  ]);
});

it('keeps the credentials of a chain of requests from those who sign in meanwhile', async () => {
  const query = createQueryService();
  const chain = query.withCredentials({ userName: 'bob', password: 'é€' });
  // The credentials are picked when get is called, though the request is sent on subscription.
  // Ann's therefore survive the change to eve, and the chain has its own.
  const earlier = query.get(`${backEnd.url}/visits`);
  query.setCredentials({ userName: of('eve'), password: of('') });
  // One request ends before the next starts, because the users are compared in the order of
  // arrival.
  for (const answer of [chain.get(`${backEnd.url}/visits`), earlier]) {
    await firstValueFrom(answer);
  }
  const users = (await backEnd.getRequests()).map(({ headers }) =>
    Buffer.from(String(headers['authorization']).slice('Basic '.length), 'base64').toString(),
  );
  expect(users).toEqual(['bob:é€', 'ann:secret']);
});

const requests = {
  get: (query: QueryService, url: string) => query.get(url),
  postMultipart: (query: QueryService, url: string) =>
    query.postMultipart(url, { remark: 'private' }),
};
const failures = [
  { status: 401 },
  { status: 500 },
  { text: '<html>Sign in</html>' },
  { lostReply: 'half' as const },
  { lostReply: 'whole' as const },
];
it.each(
  failures.flatMap((failure) => [
    { failure, request: 'get' as const },
    { failure, request: 'postMultipart' as const },
  ]),
)('fails and logs no secret when $request meets $failure', async ({ failure, request }) => {
  const query = createQueryService();
  await backEnd.play(failure);
  const url = `${backEnd.url}/visits`;
  await expect(firstValueFrom(requests[request](query, url))).rejects.toBeTruthy();

  const logged = JSON.stringify(log.mock.calls);
  // A reply to get that can't be parsed is logged with the address; for postMultipart parsing
  // comes after that step and has its own message.
  expect(logged).toMatch(/ERROR on url|Error during response parsing/);
  // In the header the password is hidden within Base64, so that form is searched for as well.
  expect(logged).not.toMatch(new RegExp(`secret|private|${btoa('ann:secret')}`));
});

it('fails without credentials', async () => {
  const query = createQueryService();
  // Calling get doesn't throw: the check runs on subscription and fails the stream before anything
  // is sent.
  query.credentials = undefined;
  const answer = firstValueFrom(query.get(`${backEnd.url}/visits`));
  await expect(answer).rejects.toThrow('credentials should be defined');
  expect(await backEnd.getRequests()).toEqual([]);
});
