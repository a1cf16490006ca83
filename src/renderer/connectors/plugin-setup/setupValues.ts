import type { EffectivePlugin, PluginInstallField } from '../../../contracts/host/connectors.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';

export type SetupValue = string | number | boolean;
/** As the form holds them: a field with options has the key of one. */
export type RawSetupValues = Readonly<Record<string, string | boolean | undefined>>;

/** Tells the text "1" from the number. */
export const keyOfOption = (option: string | number): string => JSON.stringify(option);

/**
 * Whether somebody has to enter values before the plugin is of use. Values that the team has entered serve everybody.
 */
export const needsSetup = ({ fields }: CatalogEntry, plugin: EffectivePlugin | undefined): boolean =>
  !plugin?.hasTeamConfiguredVariables && fields?.some(({ isRequired }) => isRequired) === true;

/** The values of a form that are sent. Empty ones are left out, and so is what should be a number but isn't. */
export function setupValuesOf(
  fields: readonly PluginInstallField[],
  raw: RawSetupValues,
  texts: 'trimmed' | 'as-typed',
): Record<string, SetupValue> {
  return Object.fromEntries(
    fields.flatMap((field): [string, SetupValue][] => {
      const typed = raw[field.key];
      const value = valueOf(field, texts === 'trimmed' && typeof typed === 'string' ? typed.trim() : typed);
      return value === undefined ? [] : [[field.key, value]];
    }),
  );
}

function valueOf({ type, options }: PluginInstallField, raw: RawSetupValues[string]): SetupValue | undefined {
  if (type === 'boolean') return typeof raw === 'boolean' ? raw : undefined;
  if (typeof raw !== 'string' || raw.trim() === '') return undefined;
  if (options) return options.find((option) => keyOfOption(option) === raw);
  if (type === 'text') return raw;
  const number = Number(raw);
  return Number.isFinite(number) ? number : undefined;
}
