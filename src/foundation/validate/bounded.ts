// Tests for hand-written readers. `namedValidators.ts` has the same rules as validators.

export const isText = (value: unknown): value is string => typeof value === 'string';

export const isNonEmptyText = (value: unknown): value is string => isText(value) && value !== '';

/** May be empty. The length counts UTF-16 units. */
export const isTextUpTo = (value: unknown, maxLength: number): value is string =>
  isText(value) && value.length <= maxLength;

/** Finite; both bounds are included. */
export const isNumberIn = (value: unknown, least: number, most: number = Number.MAX_VALUE): value is number =>
  typeof value === 'number' && value >= least && value <= most;

export const isWholeNumberIn = (
  value: unknown,
  least: number,
  most: number = Number.MAX_SAFE_INTEGER,
): value is number => Number.isSafeInteger(value) && isNumberIn(value, least, most);
