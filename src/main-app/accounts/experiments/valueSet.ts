import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { Checked, RpcValidator } from '../../../foundation/validate/rpcValidator.ts';

/** Named values that are set elsewhere, with their defaults. */
export interface ValueSet<Value extends object = object> {
  fallbackValues: Value;
  /** Throws on a value that this build can't use. Missing ones fall back. */
  parse(value: unknown): Value;
}

type Rule = RpcValidator<unknown>;

export function valueSet<const Rules extends Record<string, Rule>>(
  rules: Rules,
  fallbackValues: { [Name in keyof Rules]: Checked<Rules[Name]> },
): ValueSet<{ [Name in keyof Rules]: Checked<Rules[Name]> }> {
  const parseOne = (name: string, rule: Rule, value: unknown): unknown => {
    const result = rule.check(value, []);
    if (!result.ok) throw new TypeError(`${name} must be ${result.expected}, got ${result.received}`);
    return result.value;
  };
  return {
    fallbackValues,
    parse(value) {
      const given = isUnknownRecord(value) ? value : {};
      const set = Object.entries(rules).flatMap(([name, rule]) =>
        given[name] === undefined ? [] : [[name, parseOne(name, rule, given[name])]],
      );
      return { ...fallbackValues, ...Object.fromEntries(set) };
    },
  };
}
