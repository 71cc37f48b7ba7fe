/*
 * Runs organizeTable on small tables of visits and checks in which list of the plan each document
 * ends up. The cases give only what matters to them; organize fills in the rest and shortens the
 * plan to ids and keys. A last test looks at the files that are named for download.
 */
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { field } from '#lib/storage/database/testing/test-schema';
import { organizeTable } from './organize-table';
import type { TablePlan } from './sync-plan';

/**
 * Both sides get this date unless a case sets its own, so "T + 99" alone makes the local document
 * the later one.
 */
const T = 1_700_000_000;
const table = { name: 'visit', fields: [field('code', 'INTEGER'), field('photos', 'IMAGE')] };

/** The local ids, or the keys of documents that are only there, under the list that they stand in. */
function organize(local: Partial<StoredDocument>[], web: DocumentRecord[]) {
  // The id is the place in the case, counted from 1. The case's own values are spread last and so
  // win over the defaults.
  const documents = local.map((document, index) => ({
    xxx_id: index + 1,
    xxx_table: 'visit',
    xxx_last_update: T,
    xxx_deleted: 0,
    ...document,
  }));
  // Without exchanges no row counts as changed, so a local key that the back end lacks leads to
  // ToDeleteLocaly.
  const plan = organizeTable({ table, documents, exchanges: new Map() }, web, {
    uniqKey: 'code',
    downloadPicturesAndThumbs: true,
    getMediaUrl: (name) => `/${name}`,
  });
  // The lists hold different shapes. Where an element has both sides, as in ToUpdateLocaly, the
  // local id is shown.
  const lists = Object.entries(plan) as [keyof TablePlan, DocumentRecord[]][];
  return Object.fromEntries(
    lists
      .filter(([, elements]) => elements.length > 0)
      .map(([name, elements]) => [
        name.slice('elements'.length),
        elements.map(({ elementFromDb, elementFromWeb }) =>
          elementFromDb
            ? (elementFromDb as StoredDocument).xxx_id
            : (elementFromWeb as DocumentRecord)['code'],
        ),
      ]),
  );
}

// Lists that follow the web documents keep their order: the web sends 9 before 8, hence [3, 2]. Of
// equal keys the first one counts, so the second local 5, id 2, stands in no list at all. Keys
// match by type too: '12' and 12 are two documents, one to delete and one to create.
it.each([
  { case: 'nothing', local: [], web: [], plan: {} },
  {
    case: 'every verdict',
    local: [
      { code: 7, xxx_last_update: T + 99 },
      { code: 8, xxx_last_update: T - 99 },
      { code: 9, xxx_deleted: 1 },
      { code: 10 },
    ],
    web: [{ code: 10 }, { code: 9 }, { code: 8 }, { code: 7 }, { code: 6 }],
    plan: { ToUpdateOnWeb: [1], ToUpdateLocaly: [3, 2], UpToDate: [4], ToCreateLocaly: [6] },
  },
  {
    case: 'what the back end lacks',
    local: [{ code: -1 }, { code: 5 }, { code: null }, { code: -1, xxx_deleted: 1 }],
    web: [],
    plan: { ToCreateOnWeb: [1, 3, 4], ToDeleteLocaly: [2] },
  },
  {
    case: 'new documents whose key column holds texts',
    local: [{ code: '-1' }, { code: '5' }],
    web: [{ code: '5' }],
    plan: { ToCreateOnWeb: [1], UpToDate: [2] },
  },
  {
    case: 'a key of another type',
    local: [{ code: '12' }],
    web: [{ code: 12 }],
    plan: { ToCreateLocaly: [12], ToDeleteLocaly: [1] },
  },
  {
    case: 'a key that stands twice on either side',
    local: [{ code: 5 }, { code: 5 }],
    web: [{ code: 5 }, { code: 5 }, { code: 6 }, { code: 6 }],
    plan: { UpToDate: [1], ToCreateLocaly: [6] },
  },
])('plans $case', ({ local, web, plan }) => {
  const dated = web.map((document) => ({ xxx_last_update: T, ...document }));
  expect(organize(local, dated)).toEqual(plan);
});

it('names the files of what comes, but not of what comes deleted', () => {
  const photos = [{ thumb: 'a.png' }];
  const web = [
    { code: 1, photos },
    { code: 2, photos, xxx_deleted: 1 },
  ];
  const { elementsToCreateLocaly } = organizeTable(
    { table, documents: [], exchanges: new Map() },
    web,
    { uniqKey: 'code', downloadPicturesAndThumbs: false, getMediaUrl: (name) => `/${name}` },
  );
  // The files are named even though downloadPicturesAndThumbs is false. The deleted document still
  // gets its element, with an empty map.
  expect(elementsToCreateLocaly.map(({ filesToDownload }) => filesToDownload)).toEqual([
    { photos: [[{ nature: 'IMAGE', type: 'thumb', url: '/a.png' }]] },
    {},
  ]);
});
