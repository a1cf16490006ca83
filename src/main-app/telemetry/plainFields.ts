import type { TelemetryValue } from '../../foundation/log/telemetryValues.ts';

/** The fields of a report as telemetry names them. What may leave is decided later, by the event. */
export const plainFieldsOf = (report: object): Record<string, TelemetryValue> =>
  Object.fromEntries(
    Object.entries(report).map(([name, value]) => [snakeCase(name), plainValueOf(value) as TelemetryValue]),
  );

const snakeCase = (name: string) => name.replaceAll(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

function plainValueOf(value: unknown): unknown {
  if (typeof value === 'number') return Math.round(value);
  return Array.isArray(value) ? value.join('|') : value;
}
