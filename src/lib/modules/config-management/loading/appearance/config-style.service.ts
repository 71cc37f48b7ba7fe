import { Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StyleClasses } from '#lib/documents/config-document';
import { CssProperties } from './css-properties';

/** A declaration of a raw class text; `unit` only where the property has units. */
export interface PropertyRow {
  property: string;
  value: string;
  unit?: string;
}

const PLATFORMS = ['web', 'android', 'ios'] as const;

/** Turns a project's style classes into style sheet texts. */
@Injectable({ providedIn: 'root' })
export class ConfigStyleService {
  /** Writes the style sheet text of each platform into the configuration state. */
  createCssStrings(classes: StyleClasses): void {
    for (const platform of PLATFORMS) {
      StaticConfig.config.cssString[platform] = Object.entries(classes)
        .map(([name, styleClass]) => {
          // One that is not finished has no properties yet, and must not keep the application from its users.
          const properties = styleClass?.properties ?? {};
          const declarations = Object.entries(properties).map(([property, values]) => {
            const value = values?.[`${platform}Value`];
            return value ? `${property}: ${value}${values[`${platform}Unit`] ?? ''};` : '';
          });
          return `.${name}{${declarations.join('')}}`;
        })
        .join('');
    }
  }

  /** Reads a class text of the older form, "{color: red; …}". Fails with the key of what is wrong. */
  convertRawClassToObject(rawClass: string): PropertyRow[] {
    const text = rawClass.replace(/\s/g, '');
    if (!text.startsWith('{') || !text.endsWith('}')) {
      throw new Error('WRONG_FORMAT');
    }
    return text
      .slice(1, -1)
      .split(';')
      .filter((declaration) => declaration !== '')
      .map((declaration) => this.readDeclaration(declaration));
  }

  private readDeclaration(declaration: string): PropertyRow {
    const parts = declaration.split(':');
    if (parts.length !== 2) {
      throw new Error(`WRONG_FORMAT ${declaration}`);
    }
    const [property, value] = parts;
    if (!Object.hasOwn(CssProperties.properties, property)) {
      throw new Error(`UNKNOW_PROPERTY ${property}`);
    }
    const { units, value: kind } = CssProperties.properties[property];
    const number = /[\d.]+/.exec(value)?.[0] ?? '';
    const word = /[a-zA-Z\-',%]+/.exec(value)?.[0] ?? '';

    if ((kind === 'string' || kind === 'number') && number + word !== value) {
      console.log('WRONG_VALUE_FORMAT1', number + word, value);
      throw new Error('WRONG_VALUE_FORMAT1');
    }
    if (kind === 'string' && number !== '') {
      throw new Error('WRONG_UNIT1');
    }
    if (units) {
      if (!units.includes(word)) {
        throw new Error('WRONG_UNIT2');
      }
      return { property, unit: word, value: number };
    }
    if (kind === 'number' && word !== '') {
      throw new Error('WRONG_UNIT3');
    }
    return { property, value };
  }
}
