import type { Place } from '#lib/config-management/online/editing/change-referee';
import type { StyleProperty } from '#lib/documents/config-document';

const PARTS: Partial<Record<string, string>> = {
  globalConfig: 'la config globale',
  css: 'le CSS',
  tests: 'les tests',
  translations: 'les traductions',
  assets: 'les assets',
};

/** What designers call the properties that change most. */
const PROPERTIES: Partial<Record<string, string>> = {
  text: 'le texte',
  label: 'le libellé',
  style: 'le style',
  route: 'le nom',
  parent: 'la place',
};

/** Names a place of a configuration, such as "le texte de Label-title". */
export function namePlace([root, ...names]: Place): string {
  const path = names.filter((name) => name !== 'object');
  const part = PARTS[root];
  if (path.length === 0) {
    return part ?? root.replace(/^page /, 'la page ');
  }
  const isPlain = path.length === 1 && !part;
  const property = (isPlain && PROPERTIES[path[0]]) || `« ${path.join(' · ')} »`;
  return part ? `${property} dans ${part}` : `${property} de ${root}`;
}

/** A changed value in a few words. */
export function describeValue(value: unknown): string {
  if (value === undefined || value === null || value === '') {
    return 'rien';
  }
  const text = typeof value === 'string' ? value : (describeStyle(value) ?? JSON.stringify(value));
  return text.length > 200 ? `${text.slice(0, 200)}…` : text;
}

/** A style class, or one of its properties, as a style sheet would say it. */
function describeStyle(value: object): string | undefined {
  if ('properties' in value) {
    return Object.values(value.properties as object)
      .map(describeStyle)
      .join('; ');
  }
  return 'propertyName' in value ? describeProperty(value as StyleProperty) : undefined;
}

/** Phones are only mentioned where they differ. */
function describeProperty(property: StyleProperty): string {
  const { webValue, webUnit, androidValue, androidUnit, iosValue, iosUnit } = property;
  const [web, android, ios] = [
    [webValue, webUnit],
    [androidValue, androidUnit],
    [iosValue, iosUnit],
  ].map((parts) => parts.join(''));
  const phones = android === web && ios === web ? '' : ` (Android ${android}, iOS ${ios})`;
  return `${property.propertyName}: ${web}${phones}`;
}
