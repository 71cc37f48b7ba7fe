/*
 * Checks that a second call replaces both style elements of the first, and that the classes still
 * precede the global styles.
 */
import { replaceProjectStyles } from './project-styles';

it('leaves nothing of the styles of the project before', () => {
  replaceProjectStyles('.note{color: red;}', 'body{margin: 1px;}');
  replaceProjectStyles('.visit{color: green;}', 'body{margin: 2px;}');
  const texts = [...document.head.querySelectorAll('[id^=config-loaded]')].map(
    ({ textContent }) => textContent,
  );
  expect(texts).toEqual(['.visit{color: green;}', 'body{margin: 2px;}']);
});
