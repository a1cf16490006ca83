import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';

export type JsonSchemaTypeName = 'string' | 'null' | 'boolean' | 'integer' | 'number' | 'object' | 'array';

const BOOLEANS = new Map([
  ['true', true],
  ['false', false],
]);

/** The value of an allowed type that a text stands for, or else the text itself. */
export function coerceMcpEnvValue(
  allowed: ReadonlySet<JsonSchemaTypeName>,
  text: string,
  nested: (value: unknown[] | Record<string, unknown>) => unknown,
): unknown {
  if (allowed.has('string')) return text;
  const word = text.trim().toLowerCase();
  if (allowed.has('null') && (word === 'null' || word === '')) return null;
  const flag = BOOLEANS.get(word);
  if (allowed.has('boolean') && flag !== undefined) return flag;
  const number = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/.test(word) ? Number(word) : Number.NaN;
  if (allowed.has('integer') && Number.isSafeInteger(number)) return number;
  if (allowed.has('number') && Number.isFinite(number)) return number;
  if (!allowed.has('object') && !allowed.has('array')) return text;
  const parsed = parseJsonOrUndefined(text);
  const isWanted = Array.isArray(parsed)
    ? allowed.has('array')
    : isUnknownRecord(parsed) && allowed.has('object');
  return isWanted ? nested(parsed as unknown[] | Record<string, unknown>) : text;
}
