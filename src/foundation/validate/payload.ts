import { isOneOf } from './records.ts';
import { accepted, type RpcValidator, refused, rpcValidator, valueKindOf } from './rpcValidator.ts';

/** Takes values that pass a test, as they are. The label says in a refusal what was expected. */
export const payloadMatching = <T>(label: string, matches: (value: unknown) => value is T): RpcValidator<T> =>
  rpcValidator(label, (value, path) =>
    matches(value) ? accepted(value) : refused(path, label, valueKindOf(value)),
  );

/** Takes what a parser makes of the value. */
export const payloadParsed = <T>(
  label: string,
  parse: (value: unknown) => { success: true; data: T } | { success: false },
): RpcValidator<T> =>
  rpcValidator(label, (value, path) => {
    const parsed = parse(value);
    return parsed.success ? accepted(parsed.data) : refused(path, label, valueKindOf(value));
  });

/** The same for a reader that returns null or undefined when it can't make sense of the value. */
export const payloadRead = <T>(
  label: string,
  read: (value: unknown) => T | null | undefined,
): RpcValidator<T> =>
  payloadParsed<T>(label, (value) => {
    const data = read(value);
    return data == null ? { success: false } : { success: true, data };
  });

export const oneOf = <const T extends string | number>(
  label: string,
  values: readonly T[],
): RpcValidator<T> => payloadMatching(label, (value): value is T => isOneOf(values, value));

/** Checks as the given validator does, and passes on what `map` makes of the accepted value. */
export const payloadMapped = <From, To>(
  validator: RpcValidator<From>,
  map: (value: From) => To,
): RpcValidator<To> =>
  rpcValidator(validator.expects, (value, path) => {
    const result = validator.check(value, path);
    return result.ok ? accepted(map(result.value)) : result;
  });

/** Checks as the given validator does, but a refusal speaks of the whole value, by this label. */
export const payloadNamed = <T>(label: string, validator: RpcValidator<T>): RpcValidator<T> =>
  rpcValidator(label, (value, path) => {
    const result = validator.check(value, path);
    return result.ok ? result : refused(path, label, valueKindOf(value));
  });
