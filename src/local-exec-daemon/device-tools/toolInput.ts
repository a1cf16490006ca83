import { clamp } from '../../foundation/clamp.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { RpcValidator } from '../../foundation/validate/rpcValidator.ts';
import { invalidInput } from './toolError.ts';

/** Models write null for what they leave out. */
export const fieldsOf = (input: unknown): Record<string, unknown> =>
  isUnknownRecord(input)
    ? Object.fromEntries(Object.entries(input).filter(([, value]) => value !== null))
    : {};

export function checkedInput<T>(toolId: string, shape: RpcValidator<T>, input: unknown): T {
  const checked = shape.check(fieldsOf(input), []);
  if (!checked.ok) throw invalidInput(toolId, `${checked.path.join('.')} must be ${checked.expected}`);
  return checked.value;
}

export const limitOf = (limit: unknown, usual: number, most: number): number =>
  typeof limit === 'number' && Number.isFinite(limit) ? clamp(Math.floor(limit), 1, most) : usual;
