import type { PluginInstallField } from '../../../contracts/host/connectors.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

type FieldType = PluginInstallField['type'];

const TYPES = new Map<unknown, FieldType>([
  ['string', 'text'],
  ['number', 'number'],
  ['integer', 'number'],
  ['boolean', 'boolean'],
]);

const SECRET_KEY = /secret|passw|token|credential|api[-_]?key|private[-_]?key|access[-_]?key/i;

/** "apiKey" and "api_key" read "Api key". */
function labelOf(key: string): string {
  const words = key
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .replace(/[-_\s]+/g, ' ')
    .trim()
    .toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1) || key;
}

const textOrUndefined = (value: unknown) => (typeof value === 'string' ? value : undefined);

function fieldOf(key: string, schema: unknown, isRequired: boolean): PluginInstallField | null {
  if (!isUnknownRecord(schema)) return null;
  const type = TYPES.get(schema.type);
  if (!type) return null;
  const options = schema.enum === undefined ? undefined : optionsOf(schema.enum, type);
  if (options === null) return null;
  const isSecret =
    type === 'text' &&
    !options &&
    (textOrUndefined(schema.format)?.toLowerCase() === 'password' ||
      schema.writeOnly === true ||
      SECRET_KEY.test(key));
  return {
    key,
    label: textOrUndefined(schema.title) || labelOf(key),
    type,
    placeholder: textOrUndefined(schema.placeholder) ?? key,
    isRequired,
    isSecret,
    ...withoutAbsent({
      options,
      defaultValue: defaultOf(schema.default, type, options),
      hint: textOrUndefined(schema.description),
    }),
  };
}

/** Null for a list that no field can offer. */
function optionsOf(listed: unknown, type: FieldType): (string | number)[] | null {
  const wanted = type === 'text' ? 'string' : type;
  const isUsable = (value: unknown): value is string | number =>
    type !== 'boolean' && typeof value === wanted;
  return Array.isArray(listed) && listed.length > 0 && listed.every(isUsable) ? listed : null;
}

function defaultOf(
  value: unknown,
  type: FieldType,
  options: readonly (string | number)[] | undefined,
): string | number | boolean | undefined {
  if (typeof value !== 'string' && typeof value !== 'number' && typeof value !== 'boolean') return undefined;
  if (typeof value !== (type === 'text' ? 'string' : type)) return undefined;
  return !options || isOneOf(options, value) ? value : undefined;
}

/** What to ask for when a plugin is installed, by the JSON schema of its variables. */
export function pluginFieldsFromJsonSchema(schema: unknown): {
  fields: PluginInstallField[];
  unsupportedFieldKeys: string[];
} {
  const properties = isUnknownRecord(schema) ? schema.properties : undefined;
  if (!isUnknownRecord(schema) || !isUnknownRecord(properties))
    return { fields: [], unsupportedFieldKeys: [] };
  const required: unknown[] = Array.isArray(schema.required) ? schema.required : [];
  const read = Object.entries(properties).map(([key, property]) => ({
    key,
    field: fieldOf(key, property, required.includes(key)),
  }));
  return {
    fields: read.flatMap(({ field }) => field ?? []),
    unsupportedFieldKeys: read.filter(({ field }) => !field).map(({ key }) => key),
  };
}
