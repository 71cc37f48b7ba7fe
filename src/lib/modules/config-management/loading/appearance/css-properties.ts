/** A style value with its unit, which may be empty. */
export interface StyleLength {
  value: string;
  unit: string;
}

type Conversion = (value: string, unit: string) => StyleLength;

/** What a style class may set for one property. */
export interface CssProperty {
  /** How the designer derives the phone's value from the web's. */
  webToAndroidConversion: Conversion;
  webToIosConversion: Conversion;
  /** Present where the value has a unit of its own. */
  units?: string[];
  /** The kind of value, or the allowed words. */
  value: 'color' | 'string' | 'composite' | 'number' | string[];
}

const keepValue: Conversion = (value, unit) => ({ value, unit });

/** The designer draws at twice the size of a phone. */
const halvePixels: Conversion = (value, unit) => {
  if (unit !== 'px') {
    return { value, unit };
  }
  const half = parseFloat(value) / 2;
  return { value: Number.isNaN(half) ? value : String(half), unit: '' };
};

const property = (value: CssProperty['value']): CssProperty => ({
  webToAndroidConversion: keepValue,
  webToIosConversion: keepValue,
  value,
});

const measure = (conversion: Conversion): CssProperty => ({
  webToAndroidConversion: conversion,
  webToIosConversion: conversion,
  units: ['px', '', '%'],
  value: 'number',
});

/** The style properties that a project's classes may use, in the order in which the designer lists them. */
export class CssProperties {
  static readonly properties: Record<string, CssProperty> = {
    color: property('color'),
    'background-color': property('color'),
    'placeholder-color': property('color'),
    'background-image': property('string'),
    border: property('composite'),
    'border-top': property('composite'),
    'border-right': property('composite'),
    'border-bottom': property('composite'),
    'border-left': property('composite'),
    'border-color': property('color'),
    'border-top-color': property('color'),
    'border-right-color': property('color'),
    'border-bottom-color': property('color'),
    'border-left-color': property('color'),
    'border-width': measure(halvePixels),
    'border-top-width': measure(halvePixels),
    'border-right-width': measure(halvePixels),
    'border-bottom-width': measure(halvePixels),
    'border-left-width': measure(halvePixels),
    'border-radius': measure(keepValue),
    'font-family': property('string'),
    'font-size': measure(keepValue),
    'font-style': property(['normal', 'italic']),
    'font-weight': property(['normal', 'bold']),
    'text-align': property(['left', 'center', 'right']),
    'text-transform': property('string'),
    'z-index': property('number'),
    'vertical-align': property(['top', 'center', 'bottom']),
    'horizontal-align': property(['left', 'center', 'right']),
    margin: property('composite'),
    'margin-top': measure(halvePixels),
    'margin-right': measure(halvePixels),
    'margin-bottom': measure(halvePixels),
    'margin-left': measure(halvePixels),
    width: measure(halvePixels),
    height: measure(halvePixels),
    'min-width': measure(halvePixels),
    'min-height': measure(halvePixels),
    padding: property('composite'),
    'padding-top': measure(halvePixels),
    'padding-right': measure(halvePixels),
    'padding-bottom': measure(halvePixels),
    'padding-left': measure(halvePixels),
    opacity: property('number'),
  };
}
