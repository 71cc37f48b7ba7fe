import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { of } from 'rxjs';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { FileManagerService } from '#variant/storage/files/file-manager.service';

const getAssetPath = vi.fn();
beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [{ provide: FileManagerService, useValue: { getAssetPath } }],
  });
});
const page = useTestPage();
const { revokeObjectURL } = URL;
afterEach(() => {
  URL.revokeObjectURL = revokeObjectURL;
});

it.each([
  [{}, { objectFit: 'contain', width: null }],
  [
    { stretch: 'aspectFill', width: '120' },
    { objectFit: 'cover', width: '120px' },
  ],
  [{ stretch: 'squeezed' }, { objectFit: 'none', width: null }],
])('%j has its fit and size', (values, { objectFit, width }) => {
  page.show('Picture', { type: 'path', ...values });
  const image = page.find('img');
  expect(image.style.objectFit).toBe(objectFit);
  expect(image.getAttribute('width')).toBe(width);
});

it('lets go of the kept files that it showed', () => {
  const released: string[] = [];
  URL.revokeObjectURL = (address) => released.push(...(address ? [address] : []));
  const addresses = ['blob:1', 'blob:2'].map((address) =>
    of(TestBed.inject(DomSanitizer).bypassSecurityTrustUrl(address)),
  );
  addresses.forEach((address) => getAssetPath.mockReturnValueOnce(address));

  page.show('Picture', { asset: 'roof.png' });
  expect(page.find('img').getAttribute('src')).toBe('blob:1');
  page.set({ pageData: { currentRoute: 'home', entryData: {}, flowData: {} } });
  expect(released).toEqual(['blob:1']);
  page.leave();
  expect(released).toEqual(['blob:1', 'blob:2']);
});
