import { isUnknownRecord } from '../../../foundation/validate/records.ts';

type Schema = Readonly<Record<string, unknown>>;

export interface ElicitationOption {
  key: string;
  label: string;
  value: unknown;
}

/** One property of the flat JSON Schema by which an MCP server asks for input. */
export interface ElicitationProperty {
  id: string;
  label: string;
  isRequired: boolean;
  kind: 'singleSelect' | 'multiSelect' | 'boolean' | 'number' | 'text';
  options: readonly ElicitationOption[];
  schema: Schema;
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const recordOf = (value: unknown): Schema => (isUnknownRecord(value) ? value : {});
const wordsOr = (value: unknown, fallback: string) =>
  typeof value === 'string' && value !== '' ? value : fallback;

export const textFormOf = (value: unknown): string | undefined =>
  typeof value === 'string' ? value : value === null ? undefined : JSON.stringify(value);

/** Servers write an optional value as "this or null", in two ways. */
function normalized(schema: Schema): Schema {
  const { anyOf, ...rest } = schema;
  const [only, ...others] = listOf(anyOf)
    .map(recordOf)
    .filter(({ type }) => type !== 'null');
  const merged = only && others.length === 0 && !('const' in only) ? { ...only, ...rest } : schema;
  return Array.isArray(merged.type)
    ? { ...merged, type: merged.type.find((type) => type !== 'null') }
    : merged;
}

function optionsOf(schema: Schema): ElicitationOption[] {
  const titles = listOf(schema.enumNames);
  const choices = Array.isArray(schema.enum)
    ? schema.enum.map((value: unknown, index) => ({ const: value, title: titles[index] }))
    : listOf(schema.oneOf ?? schema.anyOf).map(recordOf);
  return choices.flatMap(({ const: value, title }) => {
    const key = textFormOf(value);
    return key === undefined ? [] : [{ key, value, label: wordsOr(title, key) }];
  });
}

function kindOf({ type }: Schema, hasOptions: boolean): ElicitationProperty['kind'] {
  if (type === 'array') return 'multiSelect';
  if (hasOptions) return 'singleSelect';
  if (type === 'boolean') return 'boolean';
  return type === 'number' || type === 'integer' ? 'number' : 'text';
}

export const elicitationPropertiesOf = (requested: Schema): ElicitationProperty[] =>
  Object.entries(recordOf(requested.properties)).map(([id, given]) => {
    const schema = normalized(recordOf(given));
    const options = optionsOf(schema.type === 'array' ? recordOf(schema.items) : schema);
    const isRequired = listOf(requested.required).includes(id);
    return {
      id,
      label: wordsOr(schema.title, id),
      isRequired,
      kind: kindOf(schema, options.length > 0),
      options,
      schema,
    };
  });
