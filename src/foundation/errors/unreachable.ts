/** Ends a `switch` over a tagged union: a case that was forgotten doesn't compile. */
export function unreachable(value: never): never {
  throw new TypeError(`Unhandled case: ${JSON.stringify(value)}`);
}
