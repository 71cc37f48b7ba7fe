/*
 * Puts a page into a coloured frame and checks which colour reaches the theme-color tag: that of
 * the page, or that of the frame when the page is transparent.
 */
import { TestBed } from '@angular/core/testing';
import { NsDependencies } from './ns-dependencies.phone';

it.each([
  { page: 'rgb(1, 2, 3)', color: 'rgb(1, 2, 3)' },
  { page: 'rgba(0, 0, 0, 0)', color: 'rgb(7, 8, 9)' },
])('gives the status bar the colour that a page in $page shows', ({ page, color }) => {
  const frame = document.createElement('main');
  frame.style.backgroundColor = 'rgb(7, 8, 9)';
  frame.innerHTML = `<div style="background-color: ${page}"></div>`;
  // Outside the document, getComputedStyle would give no colour.
  document.body.append(frame);
  TestBed.inject(NsDependencies).setTransparentStatusBar(frame.firstElementChild as HTMLElement);
  const bar = document.querySelector<HTMLMetaElement>('meta[name=theme-color]');
  expect(bar?.content).toBe(color);
  frame.remove();
});
