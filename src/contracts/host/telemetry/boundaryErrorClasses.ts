/** The names that reports use for errors caught at a boundary within a page. */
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
