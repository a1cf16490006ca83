import type { ReportShape } from './reportShape.ts';

/** A new record with the fields that the shape allows, or nothing when they aren't a valid report by themselves. */
export function keepAllowlisted<T extends object>(shape: ReportShape<T>, value: unknown): T | undefined {
  if (!shape.accepts(value)) return undefined;
  const allowed = Object.keys(shape.allowlistOf(value)).filter((name) => Object.hasOwn(value, name));
  const kept: unknown = Object.fromEntries(allowed.map((name) => [name, value[name as keyof T]]));
  return shape.accepts(kept) ? kept : undefined;
}
