/*
 * Compares the whole translated text, so the order of declarations, the spacing and the closing
 * semicolons count too.
 */
import { translateNativeStyles } from './native-styles';

// In the aligning case the margin of 4 is written first and the auto margins after it, since the
// later declaration wins: only the right side keeps its 4px. In the last case the brace inside the
// comment would upset the matching of rules if comments were not removed first.
it.each([
  {
    what: 'gives lengths their unit and leaves other numbers alone',
    native:
      '.a{width: 7.5;height: 50%;margin: -5 0 10px;opacity: .5;z-index: 3;color: rgb(1 2 3);}',
    page: '.a{width: 7.5px;height: 50%;margin: -5px 0px 10px;opacity: .5;z-index: 3;color: rgb(1 2 3);}',
  },
  {
    what: 'draws borders that have a width',
    native: '.a{border-top-width: 1;border-color: red;}.b{border: 2 rgb(0 0 9);}',
    page: '.a{border-top-style: solid;border-top-width: 1px;border-color: red;}.b{border: 2px rgb(0 0 9) solid;}',
  },
  {
    what: 'aligns by the free room, whatever the margins',
    native: '.a{horizontal-align: right;margin: 4;vertical-align: center;}',
    page: '.a{width: fit-content;margin: 4px;margin-left: auto;margin-top: auto;margin-bottom: auto;}',
  },
  {
    what: 'colours placeholders',
    native: '.a, .b{placeholder-color: grey;}',
    page: '.a, .b{}.a::placeholder, .a ::placeholder, .b::placeholder, .b ::placeholder{color: grey;}',
  },
  {
    what: 'keeps addresses whole and nested rules in their place',
    native: '/* {x */@media print{.a{background-image: url(data:image/png;base64,QQ==);width: 1}}',
    page: '@media print{.a{background-image: url(data:image/png;base64,QQ==);width: 1px;}}',
  },
])('$what', ({ native, page }) => {
  expect(translateNativeStyles(native)).toBe(page);
});
