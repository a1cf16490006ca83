import { isKeyOf, isOneOf, isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { member, optional, plainToken } from '../rules.ts';

const SURFACES = ['chat', 'popover', 'palette', 'sidebar'] as const;

/** What the speech service says may be new to this version, which then reports the last value of the list. */
const LISTS = {
  fault_about: ['session', 'conversation', 'response', 'audio', 'other'],
  fault_class: ['invalid_request', 'server', 'rate_limit', 'unreadable', 'other'],
  fault_close: [1000, 1001, 1002, 1003, 1006, 1007, 1008, 1009, 1011, 1012, 1013, 0],
  fault_code: ['session_expired', 'invalid_event', 'invalid_value', 'unknown_item', 'other'],
  fault_http: [400, 401, 403, 404, 408, 409, 422, 429, 500, 502, 503, 504, 0],
  fault_reason: ['offline', 'usage_limit', 'refused', 'signed_out', 'timeout', 'other'],
  mint_code: ['offline', 'usage_limit', 'refused', 'signed_out', 'timeout', 'other'],
} as const;

export const listed = <Name extends keyof typeof LISTS>(name: Name) =>
  optional(member<(typeof LISTS)[Name][number]>(LISTS[name]));

export const callSurface = optional(member(SURFACES));
export const speechModel = optional(plainToken);

/** The event with its open-ended values brought into the lists above. */
export function reduceCallFields(event: unknown): unknown {
  if (!isUnknownRecord(event)) return undefined;
  const fields = Object.entries(event).map(([name, value]) => [name, reduceField(name, value)] as const);
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

function reduceField(name: string, value: unknown): unknown {
  if (value === undefined) return undefined;
  if (name === 'call_surface') return callSurface(value) ? value : undefined;
  if (name === 'model') return plainToken(value) ? value.toLowerCase() : 'other';
  if (!isKeyOf(LISTS, name)) return value;
  const list: readonly unknown[] = LISTS[name];
  return isOneOf(list, value) ? value : list.at(-1);
}
