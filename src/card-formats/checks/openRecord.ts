import { isUnknownRecord } from '../../foundation/validate/records.ts';
import {
  accepted,
  type CheckedRecord,
  refused,
  type RpcFields,
  type RpcValidator,
  rpcValidator,
  valueKindOf,
} from '../../foundation/validate/rpcValidator.ts';

/**
 * A record of a service that may be newer than this app: members that aren't declared pass as they are, and an optional one
 * of the wrong form is left out alone.
 */
export function openRecord<const Fields extends RpcFields>(
  fields: Fields,
): RpcValidator<CheckedRecord<Fields>> {
  const declared = Object.entries(fields);
  return rpcValidator('object', (value, path) => {
    if (!isUnknownRecord(value)) return refused(path, 'object', valueKindOf(value));
    const changes: Record<string, unknown> = {};
    for (const [name, field] of declared) {
      const member = value[name];
      if (member === undefined && field.optional) continue;
      const result = field.check(member, [...path, name]);
      if (!result.ok && !field.optional) return result;
      const read = result.ok ? result.value : undefined;
      if (read !== member) changes[name] = read;
    }
    const kept = Object.entries({ ...value, ...changes }).filter(([, member]) => member !== undefined);
    return accepted(
      (Object.keys(changes).length > 0 ? Object.fromEntries(kept) : value) as CheckedRecord<Fields>,
    );
  });
}
