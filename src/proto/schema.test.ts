import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import {
  create,
  type DescField,
  type DescFile,
  type DescMessage,
  equals,
  fromBinary,
  fromJson,
  type Message,
  ScalarType,
  toBinary,
  toJson,
} from '@bufbuild/protobuf';
import { reflect } from '@bufbuild/protobuf/reflect';
import { expect, test } from 'vitest';

const folder = join(import.meta.dirname, 'duzaziru/v1');
const files = readdirSync(folder).filter((name) => name.endsWith('.js'));

/** A value that differs from the default, so that a lost field shows. */
function sampleOf(field: DescField): unknown {
  if (field.fieldKind === 'enum' || (field.fieldKind === 'list' && field.listKind === 'enum'))
    return field.enum.values.at(-1)?.number;
  switch ('scalar' in field ? field.scalar : undefined) {
    case ScalarType.STRING:
      return 'é✓';
    case ScalarType.BYTES:
      return new Uint8Array([0, 255]);
    case ScalarType.BOOL:
      return true;
    case ScalarType.INT64:
    case ScalarType.UINT64:
    case ScalarType.FIXED64:
    case ScalarType.SFIXED64:
    case ScalarType.SINT64:
      return 9_007_199_254_740_993n;
    case undefined:
      return undefined;
    default:
      return 7;
  }
}

function filled(schema: DescMessage): Message {
  const message = reflect(schema);
  for (const field of schema.fields) {
    const sample = sampleOf(field);
    if (sample === undefined) continue;
    if (field.fieldKind === 'list') message.get(field).add(sample as never);
    else if (field.fieldKind === 'scalar' || field.fieldKind === 'enum') message.set(field, sample as never);
  }
  return message.message;
}

const messagesIn = (types: readonly DescMessage[]): DescMessage[] =>
  types.flatMap((type) => [type, ...messagesIn(type.nestedMessages)]);

test.each(files)('every message of %s survives binary and JSON', async (name) => {
  const module = (await import(join(folder, name))) as Record<string, unknown>;
  const file = Object.entries(module).find(([key]) => key.startsWith('file_'))?.[1] as DescFile;
  for (const schema of messagesIn(file.messages)) {
    const message = filled(schema);
    expect(equals(schema, fromBinary(schema, toBinary(schema, message)), message), schema.typeName).toBe(
      true,
    );
    expect(equals(schema, fromJson(schema, toJson(schema, message)), message), schema.typeName).toBe(true);
    expect(create(schema).$typeName).toBe(schema.typeName);
  }
});
