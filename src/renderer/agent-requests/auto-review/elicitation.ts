import type { Texts } from '../../../foundation/messages/texts.ts';
import type { UserFormField } from '../../../card-formats/forms/userForm.ts';
import { numberTextOf, plainNumberOf } from '../../../foundation/model/payments/amountText.ts';
import { typedDateOf } from '../../../foundation/typedDate.ts';
import { homeLocaleOf } from '../../platform/messages/homeLocale.ts';
import { type ElicitationProperty, textFormOf } from './elicitationSchema.ts';
import { text } from './messages.ts';

/** The text that is being edited, or the chosen keys of a multiple choice. */
export type FormValue = string | readonly string[] | undefined;
export type FormValues = ReadonlyMap<string, FormValue>;

const FIELD_TYPES = { boolean: 'checkbox', singleSelect: 'select', number: 'number', text: 'text' };

/** A multiple choice has no field. */
export const elicitationFieldsOf = (properties: readonly ElicitationProperty[]): UserFormField[] =>
  properties.flatMap(({ id, label, isRequired, kind, options, schema }) =>
    kind === 'multiSelect'
      ? []
      : {
          id,
          label,
          type: FIELD_TYPES[kind],
          ...(isRequired && { required: true }),
          ...(typeof schema.description === 'string' && { placeholder: schema.description }),
          ...(kind === 'singleSelect' && {
            options: options.map((option) => ({ label: option.label, value: option.key })),
          }),
        },
  );

export const keysOf = (value: FormValue): readonly string[] => (typeof value === 'object' ? value : []);
export const textOf = (value: FormValue): string => (typeof value === 'string' ? value : '');

export function elicitationDefault(
  { kind, options, schema }: ElicitationProperty,
  { startsOnFirst = false, locale = 'en' } = {},
): FormValue {
  const given = textFormOf(schema.default);
  const keys = options.map(({ key }) => key);
  switch (kind) {
    case 'singleSelect':
      return keys.find((key) => key === given) ?? (startsOnFirst ? keys[0] : undefined);
    case 'multiSelect': {
      const chosen = Array.isArray(schema.default) ? schema.default.map(textFormOf) : [];
      return keys.filter((key) => chosen.includes(key));
    }
    case 'boolean':
      return given ?? 'false';
    case 'number':
      return typeof schema.default === 'number' ? numberTextOf(schema.default, locale) : given;
    default:
      return given;
  }
}

const numberOf = (typed: string, locale: string) => Number(plainNumberOf(typed, homeLocaleOf(locale)) ?? NaN);

function elicitationValueOf(
  { kind, options, schema }: ElicitationProperty,
  raw: FormValue,
  { locale }: Texts,
): unknown {
  const optionValueOf = (key: string) => options.find((option) => option.key === key)?.value;
  if (kind === 'multiSelect') return keysOf(raw).length > 0 ? keysOf(raw).map(optionValueOf) : undefined;
  const typed = textOf(raw);
  const isBlank = typed.trim() === '';
  if (kind === 'boolean') return typed === 'true';
  if (kind === 'singleSelect') return isBlank ? undefined : optionValueOf(typed);
  // A server takes "03.04.2027" for March 4, or for no date.
  if (kind === 'text' && schema.format === 'date')
    return typedDateOf(typed.trim(), homeLocaleOf(locale)) ?? typed;
  const number = numberOf(typed, locale);
  if (kind === 'text' || isBlank || Number.isNaN(number)) return typed;
  return schema.type === 'integer' ? Math.floor(number) : number;
}

function isEmailShaped(address: string): boolean {
  const [name, domain = '', ...more] = address.split('@');
  return !/\s/.test(address) && name !== '' && more.length === 0 && domain.slice(1, -1).includes('.');
}

function elicitationProblem(
  property: ElicitationProperty,
  raw: FormValue,
  { say, locale }: Texts,
): string | undefined {
  const { kind, label, schema } = property;
  const isOption = (key: FormValue) => property.options.some((option) => option.key === key);
  const options = property.options.map((option) => option.label).join(', ');
  const { minItems, maxItems, minimum, maximum } = schema;
  if (kind === 'singleSelect' && !isOption(raw)) return say(text.oneOf, { label, options });
  if (kind === 'text' && typeof raw === 'string' && schema.format === 'email' && !isEmailShaped(raw))
    return say(text.invalidEmail, { label });
  if (kind === 'multiSelect') {
    const keys = keysOf(raw);
    if (!keys.every(isOption)) return say(text.onlyOf, { label, options });
    if (typeof minItems === 'number' && keys.length < minItems)
      return say(text.atLeastOptions, { label, count: minItems });
    if (typeof maxItems === 'number' && keys.length > maxItems)
      return say(text.atMostOptions, { label, count: maxItems });
  }
  if (kind !== 'number') return undefined;
  const number = numberOf(textOf(raw), locale);
  if (schema.type === 'integer' && !Number.isSafeInteger(number)) return say(text.invalidInteger, { label });
  if (!Number.isFinite(number)) return say(text.invalidNumber, { label });
  // As they would be typed: a German takes "1.125" for more than a thousand.
  const typed = (limit: number) => numberTextOf(limit, homeLocaleOf(locale));
  if (typeof minimum === 'number' && number < minimum)
    return say(text.atLeast, { label, minimum: typed(minimum) });
  if (typeof maximum === 'number' && number > maximum)
    return say(text.atMost, { label, maximum: typed(maximum) });
  return undefined;
}

/** The answers as JSON, and what is wrong with them by property. A blank optional field is neither checked nor sent. */
export function readElicitation(
  properties: readonly ElicitationProperty[],
  values: FormValues,
  texts: Texts,
) {
  const problems = new Map<string, string>();
  const answers = new Map<string, unknown>();
  for (const property of properties) {
    const { id, label, kind, isRequired } = property;
    const raw = values.get(id);
    const isBlank = kind !== 'boolean' && keysOf(raw).length === 0 && textOf(raw).trim() === '';
    if (isBlank && !isRequired) continue;
    const problem = isBlank ? texts.say(text.required, { label }) : elicitationProblem(property, raw, texts);
    if (problem) problems.set(id, problem);
    else answers.set(id, elicitationValueOf(property, raw, texts));
  }
  return { problems, content: JSON.stringify(Object.fromEntries(answers)) };
}
