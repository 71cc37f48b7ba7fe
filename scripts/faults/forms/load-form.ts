/*
 * Bundles the headless form, runs it once in this process and answers an instance of its class.
 */
import type { FormProgram } from '#lib/elements/form/testing/form-program';
import { buildMemoryDevice } from '../build-device.ts';
import { setDeviceGlobals } from '../device-globals.ts';
import { loadPrograms } from '../load-programs.ts';

/** An application without screens that shows a form. */
export async function loadForm(): Promise<FormProgram> {
  setDeviceGlobals(globalThis);
  const text = await buildMemoryDevice(
    'src/lib/modules/elements/form/testing/headless-form.web.ts',
  );
  // This also puts `window` on `globalThis`. The lines below read it, so they have to come after,
  // and before the form is made.
  const [{ HeadlessForm }] = await loadPrograms(text, 1);
  // What a form asks of the window.
  Object.assign(globalThis, {
    innerHeight: 800,
    history: window.history,
    addEventListener: window.addEventListener.bind(window),
    removeEventListener: window.removeEventListener.bind(window),
  });
  return new HeadlessForm();
}
