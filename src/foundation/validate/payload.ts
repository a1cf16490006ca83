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
