import { TELEMETRY_VOCABULARY } from '../../../foundation/log/telemetryValues.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import type { Rule } from './reportShape.ts';

export const anything = (_value: unknown): _value is unknown => true;
export const absent = (value: unknown): value is undefined => value === undefined;
export const flag = (value: unknown): value is boolean => typeof value === 'boolean';
export const text = (value: unknown): value is string => typeof value === 'string';
export const atLeast0 = (value: unknown): value is number => Number.isFinite(value) && (value as number) >= 0;
export const whole = (value: unknown): value is number => Number.isInteger(value) && (value as number) >= 0;
export const positive = (value: unknown): value is number => Number.isInteger(value) && (value as number) > 0;

export const agentId = (value: unknown): value is string => parseAgentId(value) !== null;
export const codeToken = (value: unknown): value is string => TELEMETRY_VOCABULARY.codeToken(value);

export const textOfAtMost =
  (maxLength: number) =>
  (value: unknown): value is string =>
    typeof value === 'string' && value.length > 0 && value.length <= maxLength;

export const textLike =
  (form: RegExp) =>
  (value: unknown): value is string =>
    typeof value === 'string' && form.test(value);

export const plainToken = textLike(/^[0-9A-Za-z._-]{1,64}$/);
export const longPlainToken = textLike(/^[0-9A-Za-z._-]{1,128}$/);

export const member =
  <const T extends string | number | boolean | null>(values: readonly T[]) =>
  (value: unknown): value is T =>
    isOneOf(values, value);

export const optional =
  <T>(rule: Rule<T>) =>
  (value: unknown): value is T | undefined =>
    value === undefined || rule(value);

export const nullable =
  <T>(rule: Rule<T>) =>
  (value: unknown): value is T | null =>
    value === null || rule(value);
