/*
 * Checks how TimeStampService shifts times between two clocks. The device is set 120 s ahead of
 * the back end, whose time is T, so times are lowered by 120 on sending and raised by 120 on
 * receiving.
 */
import type { DocumentRecord } from '#lib/documents/document-types';
import { TimeStampService } from './time-stamp.service';

const T = 1_700_000_000;

beforeEach(() => void vi.useFakeTimers({ now: (T + 120) * 1000 }));
afterEach(() => void vi.useRealTimers());

function createService(): TimeStampService {
  // Only the second answer counts: the first tells no time, and the third comes when the
  // difference is already known.
  const service = new TimeStampService();
  service.saveDeltaTimeStamp({});
  service.saveDeltaTimeStamp({ currentTimestamp: T });
  service.saveDeltaTimeStamp({ currentTimestamp: 5 });
  return service;
}

it('sends times by the clock of the first answer that told one', () => {
  const document = { name: 'a', xxx_last_update: T + 500 };
  expect(createService().retimeDocbeforeSendOnWeb(document)).toEqual({
    name: 'a',
    xxx_last_update: T + 380,
  });
  expect(document.xxx_last_update).toBe(T + 500);
});

it.each([{ xxx_last_update: T }, { name: 'a' }])(
  'leaves %j as it is while no clock but its own is known',
  (document) => {
    expect(new TimeStampService().retimeDocbeforeSendOnWeb(document)).toEqual(document);
  },
);

// The first name with a time other than 0 wins. T * 1000 exceeds 1e12 and so counts as
// milliseconds, shifted by 120,000. Without any time the field stays untouched.
it.each<[DocumentRecord, unknown]>([
  [{ xxx_last_update: T, last_update: 5 }, T + 120],
  [{ xxx_last_update: 0, _last_update: T, last_update: 5 }, T + 120],
  [{ last_update: String(T) }, T + 120],
  [{ xxx_last_update: T * 1000 }, (T + 120) * 1000],
  [{ xxx_last_update: 0 }, 0],
  [{}, undefined],
])('dates %j by the clock of the device: %s', (document, time) => {
  const service = createService();
  service.retimeAndManageLastUpdateFormats({ documents: [document] });
  expect(document['xxx_last_update']).toBe(time);
});
