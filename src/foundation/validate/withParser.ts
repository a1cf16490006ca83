import { accepted, type RpcFields, type RpcValidator, rpcValidator } from './rpcValidator.ts';

/** What a fast parser answers for a value that it can't accept. */
export const INVALID = Symbol('invalid');
export type FastParser<T> = (value: unknown) => T | typeof INVALID;

/** The validators to fall back on, by their check, which copies of a validator have in common. */
const fallbacks = new WeakMap<RpcValidator<unknown>['check'], RpcValidator<unknown>>();

/** Whether a fast parser has refused the value that is being checked. Checks are synchronous, so one flag will do. */
let hasFallenBack = false;

/**
 * A copy of the validator that tries a parser made for speed first. Only what that refuses is checked by the
 * validator itself, which then says what is wrong; the fast parsers of its fields aren't tried again.
 */
export function withParser<T, Validator extends RpcValidator<T>>(
  validator: Validator & RpcValidator<T>,
  parser: FastParser<T>,
): Validator {
  // Wrapped once more, the validator's own check stays the one to fall back on.
  const fallback = (fallbacks.get(validator.check) ?? validator) as RpcValidator<T>;
  if (hasCycle(fallback)) throw new TypeError('a schema whose subtree contains a reference cycle');
  const copy = Object.freeze({
    ...validator,
    ...rpcValidator<T>(validator.expects, (value, path) => {
      if (hasFallenBack) return fallback.check(value, path);
      const parsed = parser(value);
      if (parsed !== INVALID) return accepted(parsed);
      hasFallenBack = true;
      try {
        return fallback.check(value, path);
      } finally {
        hasFallenBack = false;
      }
    }),
  });
  fallbacks.set(copy.check, fallback);
  return copy;
}

function hasCycle(validator: { readonly fields?: RpcFields }, above: readonly unknown[] = []): boolean {
  if (above.includes(validator)) return true;
  return Object.values(validator.fields ?? {}).some((field) => hasCycle(field, [...above, validator]));
}
