/*
 * Runs QueryService against the local back end: each test sets the answer, has one request sent
 * and then reads from the journal what arrived, so it checks what went over the wire.
 */
import { firstValueFrom } from 'rxjs';
import { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { useBackEnd } from './testing/back-end';
import { createQueryService } from './testing/create-query-service';

useTestPlatform();
const backEnd = useBackEnd();

it('sends pictures and videos with their document, whatever type the project configures', async () => {
  // Only the sender of a form knows the boundary between its parts. Sent as configured, without
  // one, this type would leave the body unreadable.
  const headers = [{ key: 'content-type', value: 'multipart/form-data' }];
  const query = createQueryService({ apiHeader: new ApiHeader({ headers }) });
  const picture = new Blob(['picture'], { type: 'image/png' });
  const document = {
    api_id: 12,
    errors: 'none',
    photos: [{ picture, thumb: new Blob(['thumb']) }, null, { video: new Blob(['v']) }],
    sketches: [{ thumb: new Blob(['thumb']) }],
  };
  await backEnd.play({ text: '{}' });
  await firstValueFrom(query.postMultipart(`${backEnd.url}/visits`, document));
  const [{ body, headers: sent }] = await backEnd.getRequests();
  expect(sent['accept']).toBe('application/json, text/plain, */*');
  const name = expect.any(String);
  // The number in a name is the place in the list, null included: the video at index 2 becomes
  // photos_2_video. The sketch, which has only a thumb, sends nothing.
  expect(body).toEqual({
    api_id: '12',
    errors: 'none',
    photos_0_picture: { file: 'blob', type: 'image/png', size: 7, name },
    photos_0_thumb: { file: 'blob', type: 'application/octet-stream', size: 5, name },
    photos_2_video: { file: 'blob', type: 'application/octet-stream', size: 1, name },
  });
});

it('fetches a file, but to no path', async () => {
  const query = createQueryService();
  await backEnd.play({ text: 'content' });
  const content = await firstValueFrom(query.getFile(`${backEnd.url}/a.png`));
  expect(await content.text()).toBe('content');
  const [{ headers }] = await backEnd.getRequests();
  expect(headers).toMatchObject({ accept: '*/*' });
  expect(headers).not.toHaveProperty('authorization');
  // The call itself throws, before there is an Observable, hence the function around it.
  expect(() => query.getFile(`${backEnd.url}/a.png`, 'a.png')).toThrow(
    'destFilepath only used on mobile',
  );
});
