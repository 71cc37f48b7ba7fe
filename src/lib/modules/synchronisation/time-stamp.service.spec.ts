/*
 * Checks how the time of a document is shifted by the back end's clock before it is sent.
 */
import { TimeStampService } from './time-stamp.service';

// The device's clock stands 120 seconds ahead of the first time told below.
beforeEach(() => void vi.useFakeTimers({ now: 1_700_000_120_000 }));
afterEach(() => void vi.useRealTimers());

it('sends times by the clock of the first answer that told one', () => {
  const service = new TimeStampService();
  service.saveDeltaTimeStamp({});
  service.saveDeltaTimeStamp({ currentTimestamp: 1_700_000_000 });
  service.saveDeltaTimeStamp({ currentTimestamp: 5 });
  const document = { name: 'a', xxx_last_update: 1_700_000_500 };
  // 500 less the lead of 120 leaves 380; the later answer of 5 changes nothing.
  expect(service.retimeDocbeforeSendOnWeb(document)).toEqual({
    name: 'a',
    xxx_last_update: 1_700_000_380,
  });
  // The shift goes into a copy.
  expect(document.xxx_last_update).toBe(1_700_000_500);
});

it.each([{ xxx_last_update: 1_700_000_500 }, { name: 'a' }])(
  'leaves %j as it is while no clock but its own is known',
  (document) => {
    expect(new TimeStampService().retimeDocbeforeSendOnWeb(document)).toEqual(document);
  },
);
