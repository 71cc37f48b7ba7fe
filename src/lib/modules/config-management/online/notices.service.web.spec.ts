/*
 * Shows a real notice, presses it and polls the page until it is gone, as it need not vanish at
 * once.
 */
import { TestBed } from '@angular/core/testing';
import { NoticesService } from './notices.service';

it('takes a notice away when it is pressed', async () => {
  const shown = () => document.querySelector<HTMLElement>('.mat-mdc-snack-bar-container');
  TestBed.inject(NoticesService).show('Enregistré');
  expect(shown()?.textContent).toContain('Enregistré');
  shown()?.click();
  await expect.poll(shown).toBeNull();
});
