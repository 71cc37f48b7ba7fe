/** What a style sheet sets for a selector, both as they are written there. */
export interface RuleSet {
  selector: string;
  rules: CssRule[];
}

export interface CssRule {
  directive: string;
  value: string;
}

/** Reads the rule sets of a style sheet, those inside of at-rules too. A browser would drop what only phones know. */
export function parseCss(text: string): RuleSet[] {
  const ruleSets = text.replace(/\/\*.*?\*\//gs, '').matchAll(/([^{};]+)\{([^{}]*)\}/g);
  return Array.from(ruleSets, ([, selector, declarations]) => ({
    selector: selector.trim(),
    rules: declarations.split(/;(?![^(]*\))/).flatMap(parseRule),
  }));
}

function parseRule(declaration: string): CssRule[] {
  const [directive, ...value] = declaration.split(':');
  return value.length > 0 ? [{ directive: directive.trim(), value: value.join(':').trim() }] : [];
}
