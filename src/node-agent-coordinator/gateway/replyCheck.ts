import { declarationOf } from '../../contracts/coordinator/methodTable.ts';
import type { JsonType, ReplySchema } from '../../contracts/coordinator/replySchema.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** What is wrong with the gateway's answer to a method, by the method's declaration. */
export function replyMismatch(method: string, reply: unknown): string | undefined {
  const declared = declarationOf(method);
  return declared?.reply && describeMismatch(declared.reply, reply, { exact: declared.isReplyExact });
}

/**
 * Says in a few words what doesn't fit. Undefined when everything does. A newer gateway may answer with a kind of
 * record that isn't listed here. That passes, unless the check is exact.
 */
export function describeMismatch(
  schema: ReplySchema,
  value: unknown,
  options: { exact?: boolean } = {},
): string | undefined {
  if (schema.anyOf) return unionMismatch(alternativesOf(schema), value, options);
  if (!admitsType(schema, value)) return `type ${typesOf(schema).join('|')}`;
  if (schema.const !== undefined && schema.const !== value) return `const ${JSON.stringify(schema.const)}`;
  if (Array.isArray(value) && schema.items) {
    for (const [index, item] of value.entries()) {
      const mismatch = describeMismatch(schema.items, item, options);
      if (mismatch) return `${index}: ${mismatch}`;
    }
  }
  if (!isUnknownRecord(value)) return undefined;
  const missing = schema.required?.find((key) => !(key in value));
  if (missing) return `required ${missing}`;
  for (const [key, member] of Object.entries(schema.properties ?? {})) {
    const mismatch = key in value ? describeMismatch(member, value[key], options) : undefined;
    if (mismatch) return `${key}: ${mismatch}`;
  }
  return undefined;
}

function unionMismatch(
  alternatives: readonly ReplySchema[],
  value: unknown,
  options: { exact?: boolean },
): string | undefined {
  let fitting = alternatives.filter((alternative) => admitsType(alternative, value));
  if (fitting.length === 0) {
    const types = [...new Set(alternatives.flatMap(typesOf))];
    return types.length > 0 ? `type ${types.join('|')}` : 'anyOf';
  }
  if (isUnknownRecord(value)) {
    const tagged = fitting.filter((alternative) => tagsOf(alternative).length > 0);
    const named = tagged.filter((alternative) =>
      tagsOf(alternative).every(([key, tag]) => value[key] === tag.const),
    );
    const carried = tagged.flatMap(tagsOf).filter(([key]) => key in value);
    if (named.length > 0) fitting = named;
    else if (carried.length > 0) {
      if (options.exact) return 'anyOf';
      const mismatches = carried.map(([key, tag]) => {
        const text = describeMismatch({ type: typesOf(tag) }, value[key]);
        return text && `${key}: ${text}`;
      });
      return mismatches.every(Boolean) ? mismatches[0] : undefined;
    } else if (tagged.length === fitting.length) return `required ${tagged.flatMap(tagsOf)[0]?.[0]}`;
    else fitting = fitting.filter((alternative) => !tagged.includes(alternative));
  }
  const mismatches = fitting.map((alternative) => describeMismatch(alternative, value, options));
  if (mismatches.includes(undefined)) return undefined;
  return mismatches.length === 1 ? mismatches[0] : 'anyOf';
}

/** A union within a union counts as its own alternatives. */
const alternativesOf = (schema: ReplySchema): readonly ReplySchema[] =>
  schema.anyOf?.flatMap(alternativesOf) ?? [schema];

/** The members that tell one kind of record from another. */
const tagsOf = (schema: ReplySchema) =>
  Object.entries(schema.properties ?? {}).filter(([, member]) => member.const !== undefined);

function typesOf(schema: ReplySchema): readonly JsonType[] {
  if (schema.type) return [schema.type].flat();
  return schema.const === undefined ? [] : [jsonTypeOf(schema.const)];
}

const admitsType = (schema: ReplySchema, value: unknown) => {
  const types = typesOf(schema);
  return types.length === 0 || types.includes(jsonTypeOf(value));
};

function jsonTypeOf(value: unknown): JsonType {
  if (value === null || value === undefined) return 'null';
  return Array.isArray(value) ? 'array' : (typeof value as JsonType);
}
