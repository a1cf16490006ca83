import type { JsonObject } from '@bufbuild/protobuf';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { coerceMcpEnvValue, type JsonSchemaTypeName } from './coerceValue.ts';

const TYPE_NAMES = ['string', 'null', 'boolean', 'integer', 'number', 'object', 'array'] as const;

const typesOf = ({ type }: Record<string, unknown>): JsonSchemaTypeName[] =>
  (Array.isArray(type) ? type : [type]).filter((name) => isOneOf(TYPE_NAMES, name));

/**
 * Callers often write numbers and lists as text. Where the tool's schema allows no text, they become the values that
 * they stand for.
 */
export const repairArguments = (args: JsonObject, inputSchema: JsonObject | undefined): JsonObject =>
  repaired(args, inputSchema) as JsonObject;

function repaired(value: unknown, schema: unknown): unknown {
  if (!isUnknownRecord(schema)) return value;
  if (typeof value === 'string') {
    const allowed = new Set(typesOf(schema));
    // Without a type, any value will do.
    return allowed.size === 0 ? value : coerceMcpEnvValue(allowed, value, (inner) => repaired(inner, schema));
  }
  if (Array.isArray(value)) return value.map((item) => repaired(item, schema.items));
  const { properties } = schema;
  if (!isUnknownRecord(value) || !isUnknownRecord(properties)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [
      name,
      Object.hasOwn(properties, name) ? repaired(member, properties[name]) : member,
    ]),
  );
}
