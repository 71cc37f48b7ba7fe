import ts from 'typescript';

/** The members of a JSON object by their names. */
export type Members = Map<string, ts.Expression>;

export function readText(node: ts.Expression | undefined): string | undefined {
  return node && ts.isStringLiteral(node) ? node.text : undefined;
}

/** Empty for what is no object. */
export function readMembers(node: ts.Expression | undefined): Members {
  return new Map(getProperties(node).map(({ name, initializer }) => [readName(name), initializer]));
}

/** The members of an object that take the place of one before. */
export function findRepeated(node: ts.Expression): ts.PropertyAssignment[] {
  const names = new Set<string>();
  return getProperties(node).filter(({ name }) => {
    const isKnown = names.has(readName(name));
    names.add(readName(name));
    return isKnown;
  });
}

/** Empty for what is no list. */
export function readItems(node: ts.Expression | undefined): ts.Expression[] {
  return node && ts.isArrayLiteralExpression(node) ? [...node.elements] : [];
}

/** The stored values of a piece. */
export function readPiece(node: ts.Expression): Members {
  return readMembers(readMembers(node).get('object'));
}

function getProperties(node: ts.Expression | undefined): ts.PropertyAssignment[] {
  return node && ts.isObjectLiteralExpression(node)
    ? node.properties.filter(ts.isPropertyAssignment)
    : [];
}

function readName(name: ts.PropertyName): string {
  return (name as ts.StringLiteral).text;
}
