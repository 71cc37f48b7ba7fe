type CompiledBody = (...values: unknown[]) => unknown;

const compiledBodies = new Map<string, CompiledBody>();

/** Runs the body of a JavaScript function that sees the scope's members by name. Compiles it once. */
export function runExpression(body: string, scope: Record<string, unknown>): unknown {
  const names = Object.keys(scope);
  const key = `${names.join()}:${body}`;
  let compiledBody = compiledBodies.get(key);
  if (!compiledBody) {
    compiledBody = compile(names, body);
    compiledBodies.set(key, compiledBody);
  }
  return compiledBody(...Object.values(scope));
}

function compile(names: string[], body: string): CompiledBody {
  // `Function` would read a name such as "a, b" as two parameters, and shift all values after it.
  const invalidName = names.find((name) => !/^[\p{ID_Start}$_][\p{ID_Continue}$]*$/u.test(name));
  if (invalidName !== undefined) {
    throw new SyntaxError(`"${invalidName}" cannot be the name of a variable`);
  }
  return new Function(...names, body) as CompiledBody;
}
