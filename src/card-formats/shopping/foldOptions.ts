import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type ProductOption, SHOPPING_LIMITS as limits } from './product.ts';

export interface OptionFixups {
  namesAdded: number;
  valuesAdded: number;
  recased: number;
}

/** A variant's option values, spelled as the options spell them. */
export type OptionPick =
  | { kind: 'picked'; values: Map<string, string>; recasedNotes: string[] }
  | { kind: 'refused'; reason: string };

interface FoldedOptions {
  options: ProductOption[];
  /** One for each variant; undefined where its `options` isn't a record. */
  picks: (OptionPick | undefined)[];
  fixups: OptionFixups;
}

const refused = (reason: string): OptionPick => ({ kind: 'refused', reason });

const valueLike = (label: string, { values }: ProductOption) =>
  values.find((value) => value.label === label) ??
  values.find((value) => value.label.toLowerCase() === label.toLowerCase());

/** Adds to the options what the variants use but the options lack. A refused variant adds nothing. */
export function foldOptions(listed: readonly ProductOption[], variants: readonly unknown[]): FoldedOptions {
  const options = listed.map((option) => ({ ...option, values: [...option.values] }));
  const fixups = { namesAdded: 0, valuesAdded: 0, recased: 0 };
  const optionNamed = (name: string) => options.find((option) => option.name === name);

  function refusalOf(values: Map<string, string>): OptionPick | undefined {
    const newNames = [...values.keys()].filter((name) => !optionNamed(name));
    if (options.length + newNames.length > limits.options)
      return refused(`gives the product more than ${limits.options} options.`);
    for (const [name, label] of values) {
      const option = optionNamed(name);
      if (option && option.values.length >= limits.optionValues && !valueLike(label, option))
        return refused(`gives "${name}" more than ${limits.optionValues} values.`);
    }
    return undefined;
  }

  function adopt(values: Map<string, string>): OptionPick {
    const recasedNotes: string[] = [];
    for (const [name, label] of values) {
      const option = optionNamed(name) ?? { name, values: [] };
      if (!options.includes(option)) {
        options.push(option);
        fixups.namesAdded++;
      }
      const known = valueLike(label, option);
      if (!known) {
        option.values.push({ label });
        fixups.valuesAdded++;
      } else if (known.label !== label) {
        values.set(name, known.label);
        recasedNotes.push(`${name} "${label}" read as "${known.label}"`);
        fixups.recased++;
      }
    }
    return { kind: 'picked', values, recasedNotes };
  }

  const picks = variants.map((variant) => {
    if (!isUnknownRecord(variant) || !isUnknownRecord(variant.options)) return undefined;
    const values = new Map<string, string>();
    for (const [givenName, givenLabel] of Object.entries(variant.options)) {
      const [name, label] = [givenName.trim(), typeof givenLabel === 'string' ? givenLabel.trim() : ''];
      if (name === '' || name.length > limits.chars.short)
        return refused(`must name each option in 1 to ${limits.chars.short} characters.`);
      if (label === '' || label.length > limits.chars.label)
        return refused(`must give "${name}" a text of 1 to ${limits.chars.label} characters.`);
      values.set(name, label);
    }
    return refusalOf(values) ?? adopt(values);
  });
  return { options, picks, fixups };
}
