/*
 * Fetches the loaded version from the server and turns the style classes that come with it into
 * those of a configuration. The request, the check and the conversion all happen before the
 * migration is handed out, so applying it is a plain assignment. Each class has one text per
 * platform; these are parsed into rows and then lined up by property.
 */
import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { ConfigStyleService } from '#lib/config-management/loading/appearance/config-style.service';
import type { PropertyRow } from '#lib/config-management/loading/appearance/config-style.service';
import type { Migration } from '#lib/config-management/online/editing/migrations/change-pieces';
import { ConfigurationServer } from '#lib/config-management/loading/configuration-server';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigVersion, StyleClass, StyleProperty } from '#lib/documents/config-document';

/** A style class with the text of each platform, as the server keeps it beside an older version. */
interface OlderClass {
  className: string;
  webValue: string;
  androidValue: string;
  iosValue: string;
}

/** Brings the style classes of older projects into the configuration. */
@Injectable({ providedIn: 'root' })
export class OlderStylesService {
  private readonly server = inject(ConfigurationServer);
  private readonly styles = inject(ConfigStyleService);

  /** Ends with the change that replaces the classes of a configuration. */
  async prepareMigration(): Promise<Migration> {
    const { projectCode, configCommitId } = StaticConfig.config.configVersion as ConfigVersion;
    const version = await firstValueFrom(this.server.getVersion(projectCode, configCommitId));
    // A missing list ends in an error, but an empty one passes and leads to a configuration
    // without classes.
    const { css: olderClasses } = version as ConfigVersion & { css?: OlderClass[] };
    if (!olderClasses) {
      throw new Error('this version has no older style classes');
    }
    const classes = olderClasses.map((each) => [each.className, this.convert(each)] as const);
    return (configuration) => {
      // The classes that were there are dropped, not merged. When two older classes share a name,
      // the later one wins.
      configuration.css = Object.fromEntries(classes);
    };
  }

  private convert({ className, webValue, androidValue, iosValue }: OlderClass): StyleClass {
    const [web, android, ios] = [webValue, androidValue, iosValue].map((text) =>
      this.styles.convertRawClassToObject(text),
    );
    // The set keeps each property once, in order of first appearance: color on the web, then color
    // and width on Android, give color, width.
    const names = new Set([...web, ...android, ...ios].map(({ property }) => property));
    const properties = [...names].map((name) => [
      name,
      describe(name, find(web, name), find(android, name), find(ios, name)),
    ]);
    return { className, properties: Object.fromEntries(properties) };
  }
}

function describe(
  propertyName: string,
  web: Partial<PropertyRow>,
  android: Partial<PropertyRow>,
  ios: Partial<PropertyRow>,
): StyleProperty {
  // With 12 px on both phones and 14 px on the web, the first flag is true and webMobileSame
  // false. The latter needs all three to agree.
  const iosAndroidSame = isSame(ios, android);
  return {
    propertyName,
    webValue: web.value,
    webUnit: web.unit,
    androidValue: android.value,
    androidUnit: android.unit,
    iosValue: ios.value,
    iosUnit: ios.unit,
    iosAndroidSame,
    webMobileSame: iosAndroidSame && isSame(web, android),
  };
}

/** A later declaration counts, as in a browser. */
function find(rows: PropertyRow[], name: string): Partial<PropertyRow> {
  return rows.findLast(({ property }) => property === name) ?? {};
}

/**
 * A property missing on both sides counts as the same, since undefined equals undefined.
 */
function isSame(one: Partial<PropertyRow>, other: Partial<PropertyRow>): boolean {
  return one.value === other.value && one.unit === other.unit;
}
