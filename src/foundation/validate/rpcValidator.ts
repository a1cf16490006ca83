import { isUnknownRecord } from './records.ts';

/** Path to a part of the checked value. */
export type Path = readonly (string | number)[];

export interface RpcRefusal {
  ok: false;
  path: Path;
  expected: string;
  received: string;
}

export type RpcCheckResult<T> = { ok: true; value: T } | RpcRefusal;

export interface StandardIssue {
  message: string;
  path?: readonly (PropertyKey | { key: PropertyKey })[];
}

/** The common form in which validators of different makers can be used for each other. */
export interface StandardSchema<Output> {
  readonly '~standard': {
    readonly version: 1;
    readonly vendor: string;
    validate(
      value: unknown,
    ):
      | { value: Output }
      | { issues: readonly StandardIssue[] }
      | Promise<{ value: Output } | { issues: readonly StandardIssue[] }>;
    readonly types?: { readonly input: unknown; readonly output: Output };
  };
}

export interface RpcValidator<T> extends StandardSchema<T> {
  /** What a refusal names, such as "number". */
  readonly expects: string;
  check(value: unknown, path: Path): RpcCheckResult<T>;
  readonly optional?: true;
  readonly fields?: RpcFields;
  readonly lineBreaks?: true;
}

export type RpcFields = Readonly<Record<string, RpcValidator<unknown>>>;

/** What a validator lets through. */
export type Checked<Validator> = Validator extends RpcValidator<infer T> ? T : never;

type OptionalKeys<Fields> = {
  [Key in keyof Fields]: Fields[Key] extends { readonly optional: true } ? Key : never;
}[keyof Fields];

type Flat<T> = { [Key in keyof T]: T[Key] };

/** The record that a map of field validators lets through. */
export type CheckedRecord<Fields> = Flat<
  { [Key in Exclude<keyof Fields, OptionalKeys<Fields>>]: Checked<Fields[Key]> } & {
    [Key in OptionalKeys<Fields>]?: Checked<Fields[Key]>;
  }
>;

export const valueKindOf = (value: unknown): string => {
  if (value === null) return 'null';
  return Array.isArray(value) ? 'array' : typeof value;
};

export const accepted = <T>(value: T): RpcCheckResult<T> => ({ ok: true, value });

export const refused = (path: Path, expected: string, received: string): RpcRefusal => ({
  ok: false,
  path,
  expected,
  received,
});

export function rpcValidator<T>(
  expects: string,
  check: (value: unknown, path: Path) => RpcCheckResult<T>,
): RpcValidator<T> {
  return Object.freeze({
    expects,
    check,
    '~standard': Object.freeze({
      version: 1 as const,
      vendor: 'skev',
      validate(value: unknown) {
        const result = check(value, []);
        if (result.ok) return { value: result.value };
        const { path, expected, received } = result;
        return { issues: [{ message: `must be ${expected}, got ${received}`, path }] };
      },
    }),
  });
}

const ofType = <T>(expects: string, accepts: (value: unknown) => value is T): RpcValidator<T> =>
  rpcValidator(expects, (value, path) =>
    accepts(value) ? accepted(value) : refused(path, expects, valueKindOf(value)),
  );

const stringValidator = ofType('string', (value) => typeof value === 'string');
const booleanValidator = ofType('boolean', (value) => typeof value === 'boolean');
const bytesValidator = ofType('Uint8Array', (value) => value instanceof Uint8Array);
const unknownValidator = rpcValidator('unknown', accepted<unknown>);
const numberValidator = rpcValidator('number', (value, path) => {
  if (typeof value !== 'number') return refused(path, 'number', valueKindOf(value));
  return Number.isFinite(value) ? accepted(value) : refused(path, 'number', 'non-finite number');
});

export const rpcString = (): RpcValidator<string> => stringValidator;
export const rpcNumber = (): RpcValidator<number> => numberValidator;
export const rpcBoolean = (): RpcValidator<boolean> => booleanValidator;
export const rpcBytes = (): RpcValidator<Uint8Array> => bytesValidator;
export const rpcUnknown = (): RpcValidator<unknown> => unknownValidator;

export const rpcLiteral = <const T extends string | number | boolean | null>(literal: T): RpcValidator<T> =>
  ofType(JSON.stringify(literal), (value): value is T => value === literal);

/** Lets an object's field, or a link's parameter, be absent. */
export const rpcOptional = <T>(validator: RpcValidator<T>): RpcValidator<T> & { readonly optional: true } =>
  Object.freeze({ ...validator, optional: true as const });

export function rpcNullable<T>(inner: RpcValidator<T>): RpcValidator<T | null> {
  const expects = `${inner.expects} | null`;
  return rpcValidator<T | null>(expects, (value, path) => {
    if (value === null) return accepted(null);
    const result = inner.check(value, path);
    // A refusal from deeper inside says more than "or null" would.
    if (result.ok || result.path.length > path.length) return result;
    return refused(path, expects, result.received);
  });
}

export function rpcUnion<const Members extends readonly RpcValidator<unknown>[]>(
  ...members: Members
): RpcValidator<Checked<Members[number]>> {
  const expects = [...new Set(members.map((member) => member.expects))].join(' | ');
  return rpcValidator(expects, (value, path) => {
    for (const member of members) {
      const result = member.check(value, path) as RpcCheckResult<Checked<Members[number]>>;
      if (result.ok) return result;
    }
    return refused(path, expects, valueKindOf(value));
  });
}

export const rpcArray = <T>(item: RpcValidator<T>): RpcValidator<T[]> =>
  rpcValidator(`array of ${item.expects}`, (value, path) => {
    if (!Array.isArray(value)) return refused(path, 'array', valueKindOf(value));
    const items: T[] = [];
    for (let index = 0; index < value.length; index++) {
      const result = item.check(value[index], [...path, index]);
      if (!result.ok) return result;
      items.push(result.value);
    }
    return accepted(items);
  });

/** Members that no field names are left out, so they never reach the caller. */
export function rpcObject<const Fields extends RpcFields>(
  declared: Fields,
): RpcValidator<CheckedRecord<Fields>> & { readonly fields: Fields } {
  const fields = Object.freeze({ ...declared });
  const entries = Object.entries(fields);
  const validator = rpcValidator<CheckedRecord<Fields>>('object', (value, path) => {
    if (!isUnknownRecord(value)) return refused(path, 'object', valueKindOf(value));
    const members: [string, unknown][] = [];
    for (const [name, field] of entries) {
      const member = Object.hasOwn(value, name) ? value[name] : undefined;
      if (member === undefined && field.optional) continue;
      const result = field.check(member, [...path, name]);
      if (!result.ok) return result;
      members.push([name, result.value]);
    }
    return accepted(Object.fromEntries(members) as CheckedRecord<Fields>);
  });
  return Object.freeze({ ...validator, fields });
}

export function rpcRecord<T>(inner: RpcValidator<T>): RpcValidator<Record<string, T>> {
  const expects = `record of ${inner.expects}`;
  return rpcValidator(expects, (value, path) => {
    if (!isUnknownRecord(value)) return refused(path, 'object', valueKindOf(value));
    const entries: [string, T][] = [];
    for (const [key, member] of Object.entries(value)) {
      const result = inner.check(member, path);
      if (!result.ok) return refused(path, expects, result.received);
      entries.push([key, result.value]);
    }
    // An own "__proto__" key stays a key here; an assignment would change the record's prototype.
    return accepted(Object.fromEntries(entries));
  });
}
