/** What reports call the failures that a part of a page was kept from passing on. */
export const BOUNDARY_ERROR_CLASSES = [
  'Error',
  'TypeError',
  'RangeError',
  'ReferenceError',
  'SyntaxError',
  'EvalError',
  'URIError',
  'AggregateError',
  'TambInvariantViolation',
  'other',
] as const;

export const boundaryErrorClassOf = (error: unknown): (typeof BOUNDARY_ERROR_CLASSES)[number] =>
  BOUNDARY_ERROR_CLASSES.find((name) => error instanceof Error && error.name === name) ?? 'other';
