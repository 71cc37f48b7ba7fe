/*
 * Checks which files a media value yields, whether it comes as a list, as JSON text or as
 * something unusable.
 */
import { field } from '#lib/storage/database/testing/test-schema';
import { getFilesToDownload, getMediaFields } from './media-files';

const mediaFields = getMediaFields([
  field('film', 'VIDEO'),
  field('name'),
  field('photos', 'IMAGE'),
]);
/**
 * Thumbnails come first whatever the order of members, an empty name yields no file, and null
 * keeps its place as an empty list.
 */
const entries = [{ picture: 'a.png', thumb: 'b.png' }, null, { video: 'c.mp4', thumb: '' }];
const photos = [
  [
    { nature: 'IMAGE', type: 'thumb', url: '/b.png' },
    { nature: 'IMAGE', type: 'picture', url: '/a.png' },
  ],
  [],
  [{ nature: 'IMAGE', type: 'video', url: '/c.mp4' }],
];

it.each([
  [entries, photos],
  [JSON.stringify(entries), photos],
  ['', []],
  ['a.png', []],
  ['{"thumb":"a.png"}', []],
  [null, []],
  [undefined, []],
])('finds the files of %j', (value, files) => {
  const document = { name: 'x', photos: value };
  // The document has no film at all, yet that field still gets an empty list.
  expect(getFilesToDownload(mediaFields, document, (name) => `/${name}`)).toEqual({
    film: [],
    photos: files,
  });
});
