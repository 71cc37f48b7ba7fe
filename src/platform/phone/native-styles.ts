interface Declaration {
  property: string;
  value: string;
}

const LENGTH_PROPERTY =
  /^(?:(?:min-|max-)?(?:width|height)|font-size|letter-spacing|(?:margin|padding|border)(?:-(?:top|right|bottom|left))?(?:-width)?|border-(?:[a-z]+-[a-z]+-)?radius)$/;
const BORDER = /^border(?:-(?:top|right|bottom|left))?$/;
const BORDER_WIDTH = /^(border(?:-(?:top|right|bottom|left))?)-width$/;
const BORDER_STYLE = /\b(?:none|hidden|solid|dashed|dotted|double|groove|ridge|inset|outset)\b/;
/** A number without a unit, unless it stands in brackets as those of a colour do. */
const BARE_NUMBER = /\([^)]*\)|(?<![\w.#-])(-?\d*\.?\d+)(?![\w.%])/g;

/** The margins that take the free room around an aligned element, in whatever layout it stands. */
const FREE_MARGINS: Record<string, string[]> = {
  'horizontal-align: left': ['margin-right'],
  'horizontal-align: center': ['margin-left', 'margin-right'],
  'horizontal-align: right': ['margin-left'],
  'vertical-align: top': ['margin-bottom'],
  'vertical-align: center': ['margin-top', 'margin-bottom'],
  'vertical-align: bottom': ['margin-top'],
};

/**
 * Turns a style sheet written for native phone views into one for the phone's page: lengths get their
 * unit, and what only native layouts know gets a counterpart.
 */
export function translateNativeStyles(styles: string): string {
  return styles
    .replace(/\/\*.*?\*\//gs, '')
    .replace(/([^{}]*)\{([^{}]*)\}/g, (_rule, selector: string, block: string) =>
      translateRule(selector.trim(), readDeclarations(block)),
    );
}

function readDeclarations(block: string): Declaration[] {
  // Addresses and quoted texts may hold a semicolon.
  const texts = block.match(/(?:\([^)]*\)|"[^"]*"|'[^']*'|[^;])+/g) ?? [];
  return texts.flatMap((text) => {
    const colon = text.indexOf(':');
    const property = text.slice(0, colon).trim().toLowerCase();
    return colon < 0 ? [] : { property, value: text.slice(colon + 1).trim() };
  });
}

function translateRule(selector: string, declarations: Declaration[]): string {
  const isAligned = declarations.some(({ property }) => property === 'horizontal-align');
  const own = declarations.flatMap(translateDeclaration);
  // An aligned native view is as wide as its content. Free margins come last, after a margin for all sides.
  const width = isAligned ? [{ property: 'width', value: 'fit-content' }] : [];
  const margins = declarations
    .flatMap(({ property, value }) => FREE_MARGINS[`${property}: ${value}`] ?? [])
    .map((property) => ({ property, value: 'auto' }));
  const placeholder = declarations.find(({ property }) => property === 'placeholder-color');
  return (
    writeRule(selector, [...width, ...own, ...margins]) +
    (placeholder ? writePlaceholderRule(selector, placeholder.value) : '')
  );
}

function translateDeclaration({ property, value }: Declaration): Declaration[] {
  if (/^(?:horizontal-align|vertical-align|placeholder-color)$/.test(property)) {
    return [];
  }
  if (!LENGTH_PROPERTY.test(property)) {
    return [{ property, value }];
  }
  const length = value.replace(BARE_NUMBER, (text, number?: string) =>
    number === undefined ? text : `${number}px`,
  );
  // Native borders are drawn as soon as they have a width.
  const [, side] = BORDER_WIDTH.exec(property) ?? [];
  if (side) {
    return [
      { property: `${side}-style`, value: 'solid' },
      { property, value: length },
    ];
  }
  const lacksStyle = BORDER.test(property) && !BORDER_STYLE.test(value);
  return [{ property, value: lacksStyle ? `${length} solid` : length }];
}

function writePlaceholderRule(selector: string, color: string): string {
  const placeholders = selector
    .split(',')
    .map((part) => `${part.trim()}::placeholder, ${part.trim()} ::placeholder`);
  return writeRule(placeholders.join(', '), [{ property: 'color', value: color }]);
}

function writeRule(selector: string, declarations: Declaration[]): string {
  const texts = declarations.map(({ property, value }) => `${property}: ${value};`);
  return `${selector}{${texts.join('')}}`;
}
