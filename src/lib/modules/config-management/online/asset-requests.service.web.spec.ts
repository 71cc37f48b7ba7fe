/*
 * Uploads a one-letter file through the service and checks the request body, the reported share
 * and the single result, once for a name with two points and once for one with none.
 */
import { TestBed } from '@angular/core/testing';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { AssetRequestsService } from './asset-requests.service';
import { SERVER, startDesigner } from './testing/designer';

useTestPlatform();

it.each([
  { name: 'photo.final.png', extension: 'png' },
  { name: 'README', extension: 'README' },
])('sends $name with what its name ends with', async ({ name, extension }) => {
  registerTestKinds();
  useConfiguration([storedPage('home')]);
  const { http } = startDesigner();
  const shares: number[] = [];
  const sent = vi.fn();
  const file = new File(['é'], name, { type: 'text/plain' });
  TestBed.inject(AssetRequestsService)
    .upload(file, (share) => shares.push(share))
    .subscribe(sent);

  // The file is read asynchronously, so the request isn't there yet right after subscribing.
  const request = await vi.waitFor(() => http.expectOne(`${SERVER}/asset/1234/create`));
  // In UTF-8 é is the two bytes C3 A9, which are w6k= in Base64.
  expect(request.request.body).toMatchObject({
    file: 'w6k=',
    contentType: 'text/plain',
    extension,
  });
  // Type 1 is Angular's upload progress event; 1 of 4 bytes makes 0.25.
  request.event({ type: 1, loaded: 1, total: 4 });
  request.flush({});
  expect(shares).toEqual([0.25]);
  expect(sent).toHaveBeenCalledOnce();
});
