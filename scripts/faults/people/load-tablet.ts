import type { TabletProgram } from '#lib/synchronisation/testing/tablet-program';
import { buildTablet } from '../build-device.ts';
import { setDeviceGlobals } from '../device-globals.ts';
import { loadPrograms } from '../load-programs.ts';

/** A tablet without a browser, with a library of its own in this process. */
export async function loadTablet(): Promise<TabletProgram> {
  // What the library wants to find beside what `loadPrograms` gives.
  Object.assign(globalThis, {
    self: globalThis,
    Node: class {},
    requestAnimationFrame: (draw: () => void) => setTimeout(draw, 16),
  });
  setDeviceGlobals(globalThis);
  const [{ HeadlessTablet }] = await loadPrograms(await buildTablet(), 1);
  return new HeadlessTablet();
}
