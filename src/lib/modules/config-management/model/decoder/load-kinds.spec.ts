/*
 * Checks that opening a page first fetches the element kinds used anywhere in it, and only those.
 * A kind already there costs no wait, and one that fails to arrive does not keep the page closed.
 * Classes that actions run with are fetched too, but the page opens without them. The tests share
 * the static declarations of StaticDecoder, which are emptied after each one.
 */
import { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import type { PieceComponent } from '#lib/config-management/model/registries/kind-component';
import { loadKinds } from './load-kinds';
import { StaticDecoder } from './static-decoder';

class PanelComponent {}

/**
 * Declares an element kind whose component is fetched on demand. The returned object lets a test
 * see whether that has happened: its type is undefined until then.
 */
function register(name: string, fetchType: () => Promise<PieceComponent>): KindComponent {
  const component = new KindComponent(fetchType);
  StaticDecoder.elementDeclarations = [
    ...StaticDecoder.elementDeclarations,
    {
      name,
      className: name,
      definition: ConfigPiece,
      component,
      elementType: 'block',
      elementCategory: 'basic',
    },
  ];
  return component;
}

/**
 * Panel stands inside Group, so it is found only if nested elements are searched as well.
 */
const page = {
  class: 'PageBasic',
  object: {
    elements: [{ class: 'Group', object: { elements: [{ class: 'Panel', object: {} }] } }],
  },
};

afterEach(() => {
  StaticDecoder.elementDeclarations = [];
  StaticDecoder.actionDeclarations = [];
});

it('waits for the kinds on a page the first time, and never again', async () => {
  const fetchPanel = vi.fn(() => Promise.resolve(PanelComponent));
  const panel = register('Panel', fetchPanel);
  // Fetching this one would fail, but the page does not use it, so its type just stays undefined.
  const other = register('Other', () => Promise.reject(new Error('not asked for')));
  const opened = vi.fn();

  loadKinds(page).subscribe(opened);
  expect(opened).not.toHaveBeenCalled();
  await vi.waitFor(() => expect(opened).toHaveBeenCalledOnce());
  expect([panel.type, other.type]).toEqual([PanelComponent, undefined]);

  loadKinds(page).subscribe(opened);
  // Nothing is awaited between the call and this check: with Panel there, the page opens in the
  // same turn.
  expect(opened).toHaveBeenCalledTimes(2);
  expect(fetchPanel).toHaveBeenCalledOnce();
});

it('opens the page without a kind that does not arrive, and asks for it again', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const fetchPanel = vi
    .fn<() => Promise<PieceComponent>>()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue(PanelComponent);
  const panel = register('Panel', fetchPanel);
  const opened = vi.fn();

  loadKinds(page).subscribe(opened);
  await vi.waitFor(() => expect(opened).toHaveBeenCalledOnce());
  expect(report).toHaveBeenCalled();
  expect(panel.type).toBeUndefined();

  // The failure is not kept: the second call of fetchPanel succeeds, and the component is there
  // after all.
  await panel.load();
  expect(panel.type).toBe(PanelComponent);
  report.mockRestore();
});

it('fetches what the actions of the page run with, which the page does not wait for', async () => {
  class Saving {}
  const onDemand = new ClassOnDemand(() => Promise.resolve(Saving));
  StaticDecoder.actionDeclarations = [
    { name: 'Save', className: 'Save', action: ConfigPiece, onDemand },
    { name: 'Panel', className: 'Panel', action: ConfigPiece },
  ];
  const opened = vi.fn();
  loadKinds([page, { class: 'Save', object: {} }]).subscribe(opened);
  // The page is open at once, while the class of the action arrives only later.
  expect(opened).toHaveBeenCalled();
  await vi.waitFor(() => expect(onDemand.type).toBe(Saving));
  // From now on the action goes on in the same turn.
  const run = vi.fn();
  onDemand.get().subscribe(run);
  expect(run).toHaveBeenCalledWith(Saving);
});
