import { attemptSync } from '../attemptSync.ts';
import { isUnknownRecord } from './records.ts';
import { accepted, refused, rpcValidator, valueKindOf } from './rpcValidator.ts';

const LABEL = 'JSON object string';
const MOST_BYTES = 65_536;

/** A record as JSON text, or a blank text for none. It is passed on as it is. */
export const jsonObjectText = rpcValidator<string>(LABEL, (value, path) => {
  if (typeof value !== 'string') return refused(path, LABEL, valueKindOf(value));
  // The length spares encoding a huge text.
  if (value.length > MOST_BYTES || new TextEncoder().encode(value).length > MOST_BYTES)
    return refused(path, LABEL, `string over ${MOST_BYTES} bytes`);
  if (value.trim() === '') return accepted(value);
  const parsed = attemptSync((): unknown => JSON.parse(value));
  if (!parsed.ok) return refused(path, LABEL, 'malformed JSON');
  return isUnknownRecord(parsed.value)
    ? accepted(value)
    : refused(path, LABEL, `JSON ${valueKindOf(parsed.value)}`);
});
