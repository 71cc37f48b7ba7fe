/*
 * Checks how a wanted size becomes whole pixels, with its limits and its refusal.
 */
import { getTargetSize } from './picture-drawing';

// For 5000 by 1 the factor is 100 / 5000 = 0.02, which would round the height to 0; it is held at
// 1.
it.each([
  { source: [4000, 3000], size: { maxDim: 360 }, target: [360, 270] },
  { source: [200, 100], size: { maxDim: 360 }, target: [360, 180] },
  { source: [200, 100], size: { maxDim: 360, isOnlyReduced: true }, target: [200, 100] },
  { source: [400, 200], size: { width: 100, height: 100 }, target: [100, 100] },
  { source: [5000, 1], size: { maxDim: 100 }, target: [100, 1] },
])('scales $source by $size to $target', ({ source, size, target }) => {
  const [width, height] = source;
  expect(Object.values(getTargetSize({ width, height }, size))).toEqual(target);
});

it('refuses a size that says nothing', () => {
  // A height of 0 counts as absent.
  expect(() => getTargetSize({ width: 1, height: 1 }, { width: 10, height: 0 })).toThrow(
    'size must contain width and height or maxDim property',
  );
});
