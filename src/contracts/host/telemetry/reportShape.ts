import { isKeyOf, isUnknownRecord, ownMember } from '../../../foundation/validate/records.ts';

export type Rule<T = unknown> = (value: unknown) => value is T;
export type Rules = Readonly<Record<string, Rule>>;

type Ruled<R> = R extends Rule<infer T> ? T : never;
type OptionalKeys<R extends Rules> = {
  [Key in keyof R]: undefined extends Ruled<R[Key]> ? Key : never;
}[keyof R];
type Flat<T> = { [Key in keyof T]: T[Key] };

/** The record that follows a set of rules. A field that may be undefined may be absent. */
export type RuledRecord<R extends Rules> = Flat<
  { [Key in Exclude<keyof R, OptionalKeys<R>>]: Ruled<R[Key]> } & {
    [Key in OptionalKeys<R>]?: Ruled<R[Key]>;
  }
>;

/** The names of the fields that are kept. */
export type Allowlist = Readonly<Record<string, true>>;

/** What a page may report: the test of the whole, and the fields that the host keeps of it. */
export interface ReportShape<T> {
  accepts(value: unknown): value is T;
  allowlistOf(report: T): Allowlist;
}

/** What a report shape lets through, and so what its sender must pass. */
export type Reported<Shape> = Shape extends ReportShape<infer T> ? T : never;

interface ReportOptions<T> {
  /** Refuses a report with any further field. Otherwise such fields are dropped silently. */
  exact?: boolean;
  /** What must hold between the fields. */
  where?: (report: T) => boolean;
}

export function report<const R extends Rules>(
  rules: R,
  { exact = false, where = () => true }: ReportOptions<RuledRecord<R>> = {},
): ReportShape<RuledRecord<R>> {
  const fields = Object.entries(rules);
  const allowlist = Object.freeze(Object.fromEntries(fields.map(([name]) => [name, true as const])));
  return {
    accepts: (value): value is RuledRecord<R> =>
      isUnknownRecord(value) &&
      fields.every(([name, rule]) => rule(ownMember(value, name))) &&
      (!exact || Object.keys(value).length === fields.length) &&
      where(value as RuledRecord<R>),
    allowlistOf: () => allowlist,
  };
}

type VariantsOf<Field extends string, Shapes> = {
  [Name in keyof Shapes & string]: Flat<Record<Field, Name> & Reported<Shapes[Name]>>;
}[keyof Shapes & string];

/** A report whose fields depend on the text in one of them. That one is always kept. */
export function variants<
  const Field extends string,
  const Shapes extends Readonly<Record<string, ReportShape<object>>>,
>(field: Field, shapes: Shapes): ReportShape<VariantsOf<Field, Shapes>> {
  const variantOf = (report: object) => {
    const { [field]: name, ...others } = report as Record<string, unknown>;
    const shape = isKeyOf(shapes, name) ? shapes[name] : undefined;
    return { shape, others };
  };
  return {
    accepts(value): value is VariantsOf<Field, Shapes> {
      if (!isUnknownRecord(value)) return false;
      const { shape, others } = variantOf(value);
      return shape?.accepts(others) === true;
    },
    allowlistOf(report) {
      const { shape, others } = variantOf(report);
      return { [field]: true, ...shape?.allowlistOf(others) };
    },
  };
}

/** A report whose shape follows from the report itself. */
export function shapedBy<Shape extends ReportShape<object>>(
  shapeOf: (report: Record<string, unknown>) => Shape,
): ReportShape<Reported<Shape>> {
  return {
    accepts: (value): value is Reported<Shape> => isUnknownRecord(value) && shapeOf(value).accepts(value),
    allowlistOf: (report) => shapeOf(report as Record<string, unknown>).allowlistOf(report as object),
  };
}
