import type { TelemetryValue } from '../../foundation/log/telemetryValues.ts';

/** The fields of a report as telemetry names them. What may leave is decided later, by the event. */
export const plainFieldsOf = (report: object, nameOf = snakeCase): Record<string, TelemetryValue> =>
  Object.fromEntries(
    Object.entries(report).map(([name, value]) => [nameOf(name), plainValueOf(value) as TelemetryValue]),
  );

function snakeCase(name: string): string {
  return name.replaceAll(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
}

/** Null, where a report has nothing to say, is no field. */
function plainValueOf(value: unknown): unknown {
  if (typeof value === 'number') return Math.round(value);
  return Array.isArray(value) ? value.join('|') || undefined : (value ?? undefined);
}
