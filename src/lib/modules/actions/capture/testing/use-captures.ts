import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import { createAction, useActions } from '#lib/actions/framework/testing/test-actions';
import type { Context } from '#lib/config-forms/definitions/context';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';

/** What the questions heard during the test. */
export const events: DynamicEvent[] = [];

/** Gives each test a device with a camera, and the services that use it. */
export function useCaptures(): ReturnType<typeof useTestPlatform> {
  const device = useTestPlatform();
  useModalDialogs();
  useActions();
  beforeEach(() => {
    URL.createObjectURL = vi.fn(() => 'blob:capture');
    URL.revokeObjectURL = vi.fn();
    events.length = 0;
    TestBed.inject(TransferService).dynamicEvents.subscribe((event) => events.push(event));
  });
  return device;
}

/** Runs a capture up to its report. */
export function capture(
  name: string,
  context: Context,
  values: Record<string, unknown> = {},
): Promise<ActionReport> {
  return firstValueFrom(createAction(name, values).execute(new ActionsReport(), context));
}

/** Presses a button of the open dialog as soon as it is there. */
export async function press(selector: string): Promise<void> {
  const button = await vi.waitFor(() => {
    TestBed.tick();
    const found = [...document.querySelectorAll<HTMLElement>(`dialog ${selector}`)].pop();
    if (!found) {
      throw new Error(`${selector} is not in the dialog`);
    }
    return found;
  });
  button.click();
}

/** Chooses a file in the open dialog. */
export async function choose(file: File): Promise<void> {
  const input = await vi.waitFor(() => {
    TestBed.tick();
    const found = document.querySelector<HTMLInputElement>('dialog input[type=file]');
    expect(found).not.toBeNull();
    return found as HTMLInputElement;
  });
  Object.defineProperty(input, 'files', { value: [file], configurable: true });
  input.dispatchEvent(new Event('change'));
}
