import { textMatching } from '../../foundation/validate/namedValidators.ts';
import { accepted, refused, rpcValidator, valueKindOf } from '../../foundation/validate/rpcValidator.ts';
import { parseTime } from './localTime.ts';

/** A date in a Bot's input. */
export const namedTime = rpcValidator('an ISO 8601 date', (value, path) => {
  const time = typeof value === 'string' ? parseTime(value) : undefined;
  return time ? accepted(time) : refused(path, 'an ISO 8601 date', valueKindOf(value));
});

/** An instant in the companion's records. */
export const storedInstant = textMatching('instant', (value) => !Number.isNaN(Date.parse(value)));
