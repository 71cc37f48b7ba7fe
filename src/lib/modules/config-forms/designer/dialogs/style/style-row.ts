import { CssProperties } from '#lib/config-management/loading/appearance/css-properties';
import type { CssProperty } from '#lib/config-management/loading/appearance/css-properties';
import type { StyleProperty } from '#lib/documents/config-document';

/** A property that a class is about to set. */
export function createStyleRow(): StyleProperty {
  return {
    propertyName: '',
    webValue: '',
    webUnit: null,
    androidValue: '',
    androidUnit: null,
    iosValue: '',
    iosUnit: null,
    iosAndroidSame: true,
    webMobileSame: true,
  };
}

/** Nothing for a name that the designer doesn't know. */
export function findCssProperty({ propertyName }: StyleProperty): CssProperty | undefined {
  return Object.hasOwn(CssProperties.properties, propertyName)
    ? CssProperties.properties[propertyName]
    : undefined;
}

/** The values stay with another property, but a unit that nobody could see there would spoil them. */
export function changeProperty(row: StyleProperty, name: string): void {
  row.propertyName = name;
  const property = findCssProperty(row);
  if (property && !property.units) {
    Object.assign(row, { webUnit: null, androidUnit: null, iosUnit: null });
  }
  fitUnit(row);
  followWeb(row);
}

/** Browsers ignore a length without a unit, and one with two. */
export function fitUnit(row: StyleProperty): void {
  if (!findCssProperty(row)?.units) {
    return;
  }
  const value = (row.webValue ?? '').trim();
  // What begins like a number may become one with the next key.
  if (!/^[-+]?\d*\.?\d*$/.test(value)) {
    row.webUnit = null;
  } else if (/\d/.test(value)) {
    row.webUnit ??= 'px';
  }
}

/** Phones follow the web, in their own measure. */
export function followWeb(row: StyleProperty): void {
  if (!row.webMobileSame) {
    return;
  }
  const value = row.webValue ?? '';
  const unit = row.webUnit ?? '';
  const property = findCssProperty(row);
  const android = property?.webToAndroidConversion(value, unit) ?? { value, unit };
  const ios = property?.webToIosConversion(value, unit) ?? { value, unit };
  row.androidValue = android.value;
  row.androidUnit = android.unit;
  row.iosValue = ios.value;
  row.iosUnit = ios.unit;
}

export function followAndroid(row: StyleProperty): void {
  if (row.iosAndroidSame) {
    row.iosValue = row.androidValue;
    row.iosUnit = row.androidUnit;
  }
}
