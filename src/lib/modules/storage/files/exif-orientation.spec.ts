/*
 * Feeds the reader tiny files written as hex: both byte orders, then inputs without a usable
 * orientation, which must give 1.
 */
import { readExifOrientation } from './exif-orientation';

/**
 * The ffe0 segment comes first so that the reader has to step over it, from byte 2 to byte 8.
 */
const exif = (order: string, tag: string) =>
  `ffd8 ffe00004 0000 ffe1 0022 457869660000 ${order} ${tag}`.replaceAll(' ', '');

it.each([
  {
    name: 'big-endian',
    bytes: exif('4d4d002a00000008', '0001 0112 0003 00000001 0006 0000'),
    code: 6,
  },
  {
    name: 'little-endian',
    bytes: exif('49492a0008000000', '0100 1201 0300 01000000 0800 0000'),
    code: 8,
  },
  { name: 'no EXIF', bytes: 'ffd8ffdb0004000000000000', code: 1 },
  { name: 'a cut file', bytes: 'ffd8ffe1', code: 1 },
  { name: 'no JPEG', bytes: '89504e470d0a1a0a', code: 1 },
])('reads the orientation of a file: $name', ({ bytes, code }) => {
  expect(readExifOrientation(Uint8Array.from(Buffer.from(bytes, 'hex')).buffer)).toBe(code);
});
