/** Ends a `switch`: the compiler finds a forgotten case, and a value from untyped code fails by name. */
export function unknownVariant(what: string, value: never): never {
  throw new TypeError(`unknown ${what} ${JSON.stringify(value)}`);
}
