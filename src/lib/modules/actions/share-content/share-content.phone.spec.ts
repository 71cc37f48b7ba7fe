/*
 * Runs the share action against the simulated phone of `useCaptures` and checks what reaches its
 * share sheet. The first tests cover the content and the failures. The later ones switch the sheet
 * off in two ways and go on through the dialog that opens instead.
 */
import { TestBed } from '@angular/core/testing';
import { capture, press, useCaptures } from '#lib/actions/capture/testing/use-captures';

const phone = useCaptures();
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // The file must be in place before an action runs, because `picture` below names this very path.
  await phone.files.write('MEDIA_shop/roof.png', new Blob(['roof']));
});

const share = (values: Record<string, unknown>) => capture('ShareContent', {}, values);
/**
 * The values are expressions, so a literal text needs quotes of its own inside the string.
 */
const text = { evalText: '"hello"' };
const picture = { evalImage: '"MEDIA_shop/roof.png"' };

// The stream in the second case never ends: it passes only if the action settles for the current
// value instead of waiting for completion.
it.each([
  { values: text, content: { text: 'hello' } },
  { values: { evalText: 'rxjs.concat(["hello"], rxjs.NEVER)' }, content: { text: 'hello' } },
  { values: { ...text, ...picture, shareSubject: 'Why?' }, content: { text: 'hello', files: 1 } },
  { values: picture, content: { files: 1 } },
])('hands $content to the sheet', async ({ values, content }) => {
  expect(await share(values)).toMatchObject({ result: 'success' });
  const [{ files, ...rest }] = phone.sharing.shared;
  // Files are reduced to their number, and the key is left out when there are none, so `toEqual`
  // can compare with the plain objects above.
  expect({ ...rest, ...(files && { files: files.length }) }).toEqual(content);
  if (files) {
    expect(files[0].name).toMatch(/^socialsharing\d{1,5}\.jpg$/);
  }
});

it('shares nothing when an expression fails, or there is nothing', async () => {
  // Here the action itself reports the error. In the next case it is the service that throws, and
  // the run is rejected.
  expect(await share({ ...text, evalImage: 'nobody.path' })).toMatchObject({ result: 'error' });
  await expect(share({ evalText: '""' })).rejects.toThrow('You need to share at least one element');
  expect(phone.sharing.shared).toEqual([]);
});

it('asks for one more press when the sheet does not open by itself', async () => {
  phone.sharing.canOpen = false;
  await share({ ...text, shareSubject: 'Tell the office?' });
  await vi.waitFor(() => {
    TestBed.tick();
    expect(document.querySelector('dialog h2')?.textContent).toBe('Tell the office?');
  });
  phone.sharing.canOpen = true;
  await press('button:first-of-type');
  await vi.waitFor(() => expect(document.querySelector('dialog')).toBeNull());
  // The question was the title of the dialog only; it is no part of what is shared.
  expect(phone.sharing.shared).toEqual([{ text: 'hello' }]);
});

it('lets the user take the content along where there is no sheet', async () => {
  phone.sharing.exists = false;
  const writeText = vi.fn(async () => {});
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  await share({ ...text, ...picture });
  await press('button:first-of-type');
  expect(writeText).toHaveBeenCalledWith('hello');
  const link = document.querySelector<HTMLAnchorElement>('dialog a');
  expect([link?.href, link?.download]).toEqual(['blob:capture', expect.stringMatching(/\.jpg$/)]);
  vi.unstubAllGlobals();
  await press('.share-close');
});
