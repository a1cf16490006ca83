import { isNumberIn, isTextUpTo, isWholeNumberIn } from '../../foundation/validate/bounded.ts';
import { isKeyOf, isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import { type WithoutAbsent, withoutAbsent } from '../../foundation/withoutAbsent.ts';

/** Gives undefined when the value passes, '' when it fails here, else the path of the field that fails below. */
export type Check<Value = unknown> = ((value: unknown) => string | undefined) & {
  /** Never set: it only carries the type of what passes. */
  readonly passing?: [Value];
};

export type Checked<Of> = Of extends Check<infer Value> ? Value : never;

type Fields = Record<string, Check>;
type RecordOf<Of extends Fields> = WithoutAbsent<{ [Name in keyof Of]: Checked<Of[Name]> }>;

/** What must hold between fields, under the name of the field to blame. Asked once every field has passed. */
type Rules<Of extends Fields> = { [Name in keyof Of]?: (record: RecordOf<Of>) => boolean };

export const passes = <Value>(check: Check<Value>, value: unknown): value is Value =>
  check(value) === undefined;

export const satisfying =
  <Value>(test: (value: unknown) => value is Value): Check<Value> =>
  (value) =>
    test(value) ? undefined : '';

export const where =
  <Value>(check: Check<Value>, holds: (value: Value) => boolean): Check<Value> =>
  (value) =>
    check(value) ?? (holds(value as Value) ? undefined : '');

/** Null is not absent. */
export const optional =
  <Value>(check: Check<Value>): Check<Value | undefined> =>
  (value) =>
    value === undefined ? undefined : check(value);

export const either =
  <One, Other>(one: Check<One>, other: Check<Other>): Check<One | Other> =>
  (value) =>
    passes(one, value) ? undefined : other(value);

export const flag = satisfying((value) => typeof value === 'boolean');

export const oneOf = <const Value>(values: readonly Value[]): Check<Value> =>
  satisfying((value) => isOneOf(values, value));

export const exactly = <const Value>(value: Value): Check<Value> => oneOf([value]);

export const numberIn = (least: number, most?: number): Check<number> =>
  satisfying((value) => isNumberIn(value, least, most));

export const wholeNumberIn = (least: number, most?: number): Check<number> =>
  satisfying((value) => isWholeNumberIn(value, least, most));

/** May be empty. */
export const textUpTo = (most: number): Check<string> => satisfying((value) => isTextUpTo(value, most));

/** Has something to show. */
export const wordsUpTo = (most: number): Check<string> => where(textUpTo(most), (text) => /\S/.test(text));

export const matching = (pattern: RegExp): Check<string> =>
  where(textUpTo(256), (text) => pattern.test(text));

const pathOf = (name: string, below: string) =>
  below === '' || below.startsWith('[') ? name + below : `${name}.${below}`;

export const listOf =
  <Item>(item: Check<Item>, min: number, max: number): Check<Item[]> =>
  (value) => {
    if (!Array.isArray(value) || value.length < min || value.length > max) return '';
    for (const [index, element] of value.entries()) {
      const reason = item(element);
      if (reason !== undefined) return pathOf(`[${index}]`, reason);
    }
    return undefined;
  };

export const areDistinct = (values: readonly unknown[]): boolean => new Set(values).size === values.length;

export const distinctBy = <Item>(key: keyof NoInfer<Item>, list: Check<Item[]>): Check<Item[]> =>
  where(list, (items) => areDistinct(items.map((item) => item[key])));

/** Members of an enumeration, none twice. */
export const someOf = <const Value>(values: readonly Value[], min = 0): Check<Value[]> =>
  where(listOf(oneOf(values), min, values.length), areDistinct);

/** Fields that it doesn't name pass unseen. */
export function record<Of extends Fields>(fields: Of, rules: NoInfer<Rules<Of>> = {}): Check<RecordOf<Of>> {
  const checks = Object.entries(fields);
  return (value) => {
    if (!isUnknownRecord(value)) return '';
    for (const [name, check] of checks) {
      const reason = check(value[name]);
      if (reason !== undefined) return pathOf(name, reason);
    }
    return Object.keys(rules).find((name) => rules[name]?.(value as RecordOf<Of>) === false);
  };
}

/** A record whose field `tag` says which check applies. */
export const variants =
  <Tag extends string, Of extends Fields>(
    tag: Tag,
    checks: Of,
  ): Check<{ [Name in keyof Of]: Record<Tag, Name> & Checked<Of[Name]> }[keyof Of]> =>
  (value) => {
    if (!isUnknownRecord(value)) return '';
    const name = value[tag];
    return isKeyOf(checks, name) ? checks[name]?.(value) : tag;
  };

/** Gives a new record of only these fields, in their order; what lies below them is passed through whole. */
export function readerOf<Of extends Fields>(
  fields: Of,
  rules?: NoInfer<Rules<Of>>,
): (value: unknown) => RecordOf<Of> | undefined {
  const check = record(fields, rules);
  return (value) => {
    if (!isUnknownRecord(value) || check(value) !== undefined) return undefined;
    const named = Object.fromEntries(Object.keys(fields).map((name) => [name, value[name]]));
    return withoutAbsent(named) as RecordOf<Of>;
  };
}

/** What a reader gives when it doesn't refuse. */
export type ReadBy<Reader extends (...args: never[]) => unknown> = NonNullable<ReturnType<Reader>>;
