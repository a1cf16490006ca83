declare const checked: unique symbol;

/** A text that may leave in telemetry. Only this file makes one, so nothing else can slip out by accident. */
export type TelemetryText = string & { readonly [checked]: true };

export type TelemetryValue = TelemetryText | number | boolean;

const TOKEN = '[0-9A-Za-z._:|-]{1,64}';
const BOUNDED_TOKEN = new RegExp(`^${TOKEN}$`);
const ERROR_CLASS = new RegExp(`^${TOKEN}(?: \\(${TOKEN}\\))?$`);

const matching = (form: RegExp) => (value: unknown) =>
  typeof value === 'string' && form.test(value) ? (value as TelemetryText) : undefined;

export const boundedTelemetryToken = matching(BOUNDED_TOKEN);

/** Such as "TypeError" or "Error (ENOENT)". */
export const brandedErrorClass = matching(ERROR_CLASS);

/** For texts that stand in the source; a text known only at run time doesn't compile. */
export const brandLiteralEnum = <const T extends string>(value: string extends T ? never : T) =>
  value as T as T & TelemetryText;
