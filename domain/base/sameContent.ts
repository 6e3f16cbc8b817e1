/** Whether two records read the same once stored as JSON, where an absent field equals an undefined one. */
export function sameContent(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  if (Array.isArray(a) !== Array.isArray(b)) return false;
  const left = new Map<string, unknown>(Object.entries(a));
  const right = new Map<string, unknown>(Object.entries(b));
  return [...new Set([...left.keys(), ...right.keys()])].every((key) =>
    sameContent(left.get(key), right.get(key)),
  );
}

/**
 * Returns the previous value for as long as the next one has the same content, so that React doesn't render again for it.
 */
export function createSteady<Value>(): (next: Value) => Value {
  let last: { value: Value } | undefined;
  return (next) => {
    if (!last || !sameContent(last.value, next)) last = { value: next };
    return last.value;
  };
}
