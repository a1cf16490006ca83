import { boundedTelemetryToken, type TelemetryText } from '../log/telemetryValues.ts';
import { isKeyOf } from '../validate/records.ts';
import { ERROR_CODES, type ErrorCodeEntry, type TambErrorCode } from './errorCodes.ts';

/** A failure as data: it travels in results and reports, and is never thrown. */
export interface TambErrorRecord {
  readonly code: string;
  readonly [field: string]: unknown;
}

type Entry = (typeof ERROR_CODES)[TambErrorCode];
type PayloadOf<E extends Entry> = { [Field in E['payload'][number]]?: string | number | boolean | undefined };

/** One constructor for each registered code. */
export const TambError = Object.fromEntries(
  Object.entries(ERROR_CODES).map(([code, { name }]) => [name, (payload?: object) => ({ code, ...payload })]),
) as { readonly [E in Entry as E['name']]: (payload?: PayloadOf<E>) => TambErrorRecord };

const isTambErrorCode = (code: unknown): code is TambErrorCode => isKeyOf(ERROR_CODES, code);

/** The code under which the record is reported. */
export const tambErrorWireCode = (error: { code?: unknown }): TambErrorCode =>
  isTambErrorCode(error.code) ? error.code : 'TAMB-E0001';

/** The fields of the record that may leave in a report. Nobody has checked those of an unregistered one. */
export function tambErrorTags(error: { code?: unknown }): Record<string, TelemetryText> {
  const wireCode = tambErrorWireCode(error);
  const { domain, retryable, payload }: ErrorCodeEntry = ERROR_CODES[wireCode];
  const allowed = Object.entries(error).filter(([field]) => payload.includes(field));
  const tags = [
    ['error_code', wireCode],
    ['error_domain', domain],
    ['error_retryable', retryable],
    ...allowed.map(([field, value]) => [toSnakeCase(field), value] as const),
  ] as const;
  return Object.fromEntries(
    tags.flatMap(([name, value]) => {
      const text = boundedTelemetryToken(isScalar(value) ? String(value) : undefined);
      return text === undefined ? [] : [[name, text]];
    }),
  );
}

const isScalar = (value: unknown) =>
  typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value);

const toSnakeCase = (field: string) => field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
