import type { Property } from '../../scripts/read-kinds.ts';

/** The expressions whose names don't begin with "eval". */
const EXPRESSIONS = [
  'condition',
  'defaultValue',
  'dynamicCondition',
  'expression',
  'mediaUrlTransform',
  'newPassword',
  'oldPassword',
  'oneElementPath',
  'password',
  'username',
  'valueChange',
];

/** Finds why a text has no effect as the value of a property. */
export function findValueFaults(
  kind: string,
  { name, type }: Property,
  text: string,
  styles: Set<string>,
): string[] {
  const choices = getChoices(type);
  if (text && choices.length > 0) {
    // SQL reads the order of a sort, and minds no capitals.
    const choice = name === 'order' ? text.toLowerCase() : text;
    const names = choices.map((each) => `"${each}"`).join(', ');
    return choices.includes(choice) ? [] : [`${kind} has no ${name} "${text}", but ${names}`];
  }
  if (/style(Error)?$/i.test(name)) {
    const unknown = text.split(/\s+/).filter((style) => style && !styles.has(style));
    return unknown.map((style) => `there is no style class "${style}"`);
  }
  const fault = isExpression(name) && findExpressionFault(text);
  return fault ? [fault] : [];
}

/** Compiles the expression as players do. Nothing runs. */
export function findExpressionFault(expression: string): string | undefined {
  try {
    new Function(`return ${expression}`);
    return undefined;
  } catch (error) {
    return `this is no JavaScript: ${(error as Error).message}`;
  }
}

/** Empty when a property takes more than certain texts. */
function getChoices(type: string): string[] {
  return /^'\w+'( \| '\w+')*$/.test(type) ? type.replaceAll("'", '').split(' | ') : [];
}

function isExpression(name: string): boolean {
  // A key without a document is SQL.
  return /^eval[A-Z]/.test(name) ? name !== 'evalKeyWithoutDocument' : EXPRESSIONS.includes(name);
}
