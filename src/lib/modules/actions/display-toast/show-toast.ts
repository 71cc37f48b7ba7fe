import { Config } from '#lib/shared/config';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';

/** Each text has its full time, whatever was shown before it. */
let end: ReturnType<typeof setTimeout> | undefined;

/** Shows a text for a while: the phone's own way, or in the toast block of the web host. */
export function showToast(text: string): void {
  if (Config.IS_MOBILE_NATIVE) {
    platform.device.showToast(text, TIMERS.phoneToast);
    return;
  }
  const toast = document.getElementById('app-toast');
  if (toast) {
    toast.textContent = text;
    toast.hidden = false;
    // Over all open dialogs, those opened since the last toast too. Older browsers leave it below.
    toast.popover = null;
    toast.popover = 'manual';
    toast.showPopover?.();
    clearTimeout(end);
    end = setTimeout(() => {
      toast.textContent = 'empty';
      toast.hidden = true;
    }, TIMERS.webToast);
  }
}
