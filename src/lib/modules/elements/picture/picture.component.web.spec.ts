/*
 * Checks how stretch and width reach the image on the web: a bare number becomes pixels, and a
 * stretch that OBJECT_FITS lacks gives 'none'.
 */
import { useTestPage } from '#lib/elements/framework/testing/test-page';

const page = useTestPage();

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
