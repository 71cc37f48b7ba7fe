/*
 * Checks the style service in both directions: style classes become one CSS text for each
 * platform, and a raw class text becomes rows of property, value and unit or is refused with an
 * error. The last test covers the conversion of web values for phones. One service instance serves
 * all cases, and the CSS texts are read from the shared StaticConfig, where each case replaces
 * those of the case before.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StyleClasses, StyleProperty } from '#lib/documents/config-document';
import { ConfigStyleService } from './config-style.service';
import { CssProperties } from './css-properties';

const service = new ConfigStyleService();

describe('the style classes of a project', () => {
  // Names stand both as keys and inside the records: 'btn' with a color of webValue 'red' gives {
  // btn: { className: 'btn', properties: { color: { propertyName: 'color', webValue: 'red' } } }
  // }.
  const classOf = (className: string, values: Record<string, Partial<StyleProperty>>) => {
    const properties = Object.entries(values).map(([propertyName, value]) => [
      propertyName,
      { propertyName, ...value },
    ]);
    return { [className]: { className, properties: Object.fromEntries(properties) } };
  };

  // A value that is empty, null or absent for a platform drops the declaration but not the class:
  // the color with androidValue '' leaves '.btn{}'. Value and unit are joined directly, '15' and
  // 'px' to 15px. Unfinished entries still yield their braces, named by their key, as null has no
  // className to offer.
  it.each<{ what: string; classes: StyleClasses; web: string; android: string; ios: string }>([
    { what: 'no class', classes: {}, web: '', android: '', ios: '' },
    {
      what: 'a value for the web alone',
      classes: classOf('btn', { color: { webValue: 'red', androidValue: '', iosValue: null } }),
      web: '.btn{color: red;}',
      android: '.btn{}',
      ios: '.btn{}',
    },
    {
      what: 'several classes and units',
      classes: {
        ...classOf('wide', {
          width: { webValue: '15', webUnit: 'px', androidValue: '7.5', androidUnit: '' },
          opacity: { webValue: '.5', iosValue: '1' },
        }),
        ...classOf('empty', {}),
      },
      web: '.wide{width: 15px;opacity: .5;}.empty{}',
      android: '.wide{width: 7.5;}.empty{}',
      ios: '.wide{opacity: 1;}.empty{}',
    },
    {
      what: 'some that are not finished',
      classes: {
        none: null,
        text: 'red',
        empty: {},
        half: { properties: { color: null } },
        ...classOf('btn', { color: { webValue: 'red' } }),
      } as unknown as StyleClasses,
      web: '.none{}.text{}.empty{}.half{}.btn{color: red;}',
      android: '.none{}.text{}.empty{}.half{}.btn{}',
      ios: '.none{}.text{}.empty{}.half{}.btn{}',
    },
  ])('become one text for each platform: $what', ({ classes, web, android, ios }) => {
    service.createCssStrings(classes);
    // The texts are compared whole, so the order of classes and properties counts too.
    expect(StaticConfig.config.cssString).toEqual({ web, android, ios });
  });
});

describe('a raw class text', () => {
  it.each([
    ['{}', []],
    ['{ ;; }', []],
    ['{width: 100%; width: 100}', [row('width', '100', '%'), row('width', '100', '')]],
    ['{z-index: 10;opacity:\n.5}', [row('z-index', '10'), row('opacity', '.5')]],
    ['{border: 1px solid red}', [row('border', '1pxsolidred')]],
  ])('%s is read', (text, rows) => {
    // White space goes even within a value, so '1px solid red' ends as '1pxsolidred' without a
    // unit. Empty declarations are skipped, while a repeated property keeps both rows in their
    // order.
    expect(service.convertRawClassToObject(text)).toEqual(rows);
  });

  // The toString case guards the lookup of known properties: plain objects inherit that name, and
  // it must still count as unknown.
  it.each([
    ['color: red', 'WRONG_FORMAT'],
    ['{background-image: url(http://a)}', 'WRONG_FORMAT background-image:url(http://a)'],
    ['{toString: 1}', 'UNKNOW_PROPERTY toString'],
    ['{width: -10px}', 'WRONG_VALUE_FORMAT1'],
    ['{font-family: arial12}', 'WRONG_VALUE_FORMAT1'],
    ['{font-family: 12px}', 'WRONG_UNIT1'],
    ['{width: 2em}', 'WRONG_UNIT2'],
    ['{z-index: 2px}', 'WRONG_UNIT3'],
  ])('%s is refused', (text, message) => {
    // An Error as the argument compares the full message, where a string would also match a part
    // of it, such as the bare WRONG_FORMAT.
    expect(() => service.convertRawClassToObject(text)).toThrow(new Error(message));
  });

  // Omits the unit key unless one is given, which differs from an empty unit: 'width: 100' has the
  // unit '', 'z-index: 10' has none.
  function row(property: string, value: string, unit?: string) {
    return unit === undefined ? { property, value } : { property, value, unit };
  }
});

// A width in px is halved and loses its unit, 15px to 7.5, while a percentage and a font size in
// px pass unchanged. Both phone platforms must agree.
it.each([
  ['width', '15', 'px', { value: '7.5', unit: '' }],
  ['width', '15', '%', { value: '15', unit: '%' }],
  ['font-size', '15', 'px', { value: '15', unit: 'px' }],
])('a %s of %s%s becomes that of a phone', (property, value, unit, converted) => {
  const { webToAndroidConversion, webToIosConversion } = CssProperties.properties[property];
  expect(webToAndroidConversion(value, unit)).toEqual(converted);
  expect(webToIosConversion(value, unit)).toEqual(converted);
});
