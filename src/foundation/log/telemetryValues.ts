import { isOneOf } from '../validate/records.ts';

declare const checked: unique symbol;

/** A text that may leave in telemetry. Only this file makes one, so nothing else can slip out by accident. */
export type TelemetryText = string & { readonly [checked]: true };

export type TelemetryValue = TelemetryText | number | boolean;

const LONGEST_TELEMETRY_TEXT = 3276;

const TOKEN = '[0-9A-Za-z._:|-]{1,64}';
const ID = '[0-9A-Za-z._:|-]{1,128}';

const textOf =
  (form: RegExp) =>
  (value: unknown): value is TelemetryText =>
    typeof value === 'string' && form.test(value);

/** The forms that a text can have. */
export const TELEMETRY_VOCABULARY = {
  id: textOf(new RegExp(`^${ID}$`)),
  /** Ids as a JSON list. */
  idList: textOf(new RegExp(`^(?=.{1,${LONGEST_TELEMETRY_TEXT}}$)\\[(?:"${ID}"(?:,"${ID}")*)?\\]$`)),
  boundedToken: textOf(new RegExp(`^${TOKEN}$`)),
  /** Such as "send/message-too-long". */
  codeToken: textOf(/^[0-9A-Za-z._:|/-]{1,64}$/),
  /** Such as "TypeError" or "Error (ENOENT)". */
  errorClass: textOf(new RegExp(`^${TOKEN}(?: \\(${TOKEN}\\))?$`)),
  version: textOf(/^(?=.{1,64}$)v?\d{1,9}(?:\.\d{1,9}){0,3}(?:[-+][0-9A-Za-z.-]{1,32})?$/),
  errorTag: textOf(/^[a-z_]{1,48}$/),
  cappedText: (value: unknown): value is TelemetryText =>
    typeof value === 'string' && value.length <= LONGEST_TELEMETRY_TEXT,
} as const;

const only = (isFit: (value: unknown) => value is TelemetryText) => (value: unknown) =>
  isFit(value) ? value : undefined;

export const boundedTelemetryToken = only(TELEMETRY_VOCABULARY.boundedToken);
export const brandedErrorClass = only(TELEMETRY_VOCABULARY.errorClass);
export const brandedErrorTag = only(TELEMETRY_VOCABULARY.errorTag);
export const brandedFailureCode = only(TELEMETRY_VOCABULARY.codeToken);
export const brandedId = only(TELEMETRY_VOCABULARY.id);
export const brandedVersion = only(TELEMETRY_VOCABULARY.version);

/** The ids among the values, as one text. */
export const brandedIdList = (values: readonly unknown[]) =>
  only(TELEMETRY_VOCABULARY.idList)(JSON.stringify(values.filter(TELEMETRY_VOCABULARY.id)));

/** For texts written in the source; a text known only at run time doesn't compile. */
export const brandLiteralEnum = <const T extends string>(value: string extends T ? never : T) =>
  value as T as T & TelemetryText;

export const brandedOrInvalidId = (value: unknown) => brandedId(value) ?? brandLiteralEnum('invalid');

/** Cuts whole characters, so that no half of an emoji stays behind. */
export function brandedCappedText(value: unknown, maxChars: number) {
  if (typeof value !== 'string') return undefined;
  const text = Array.from(value.slice(0, maxChars * 2))
    .slice(0, maxChars)
    .join('');
  return text.slice(0, LONGEST_TELEMETRY_TEXT) as TelemetryText;
}

/** Reduces any value to one of a closed list. */
export const brandedEnumOf =
  <const T extends string, const Fallback extends string>(values: readonly T[], fallback: Fallback) =>
  (value: unknown) =>
    (isOneOf(values, value) ? value : fallback) as (T | Fallback) & TelemetryText;
