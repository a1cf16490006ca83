import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import type { AddressSuggestion } from '../../../../contracts/host/addresses.ts';
import type { PostalAddress } from '../../../../foundation/model/postal/postalAddresses.ts';
import { type AddressGroup, countryIn, type FillableTest, slotOfField, textIn } from './addressGroups.ts';
import type { AddressLookup } from './addressLookup.ts';
import { autofillAddress, regionAfterCountryChange } from './autofillAddress.ts';
import { wholeAddressValuesOf } from './fitToField.ts';
import { createAddressLookupController } from './lookupController.ts';
import { applyAddressSuggestion, applyPostalLookup, postalLookupOf } from './postalLookup.ts';

export interface AssistantDeps {
  groups: readonly AddressGroup[];
  values: { read(): FormValues; write(patch: FormValues): void };
  /** The fields whose value the assistant guessed. The set lives as long as the values. */
  guessed: Set<string>;
  contacts(): readonly PostalAddress[];
  lookup: AddressLookup;
  homeCountry: string;
}

/** Takes a form's edits, and completes its addresses. It overwrites its own guesses, never what the user set. */
export function createAddressAssistant({
  groups,
  values,
  guessed,
  contacts,
  lookup,
  homeCountry,
}: AssistantDeps) {
  const lookups = createAddressLookupController();
  /**
   * By region field, the country and region before the change: a country's name that is being typed may pass through
   * others.
   */
  const left = new Map<string, { country: string; region: string }>();
  const isFillable: FillableTest = (fieldId, value) => value === '' || guessed.has(fieldId);
  const stateOf = (group: AddressGroup) => ({ group, values: values.read(), isFillable, homeCountry });

  function write(patch: FormValues, by: 'user' | 'guess') {
    for (const fieldId of Object.keys(patch)) guessed[by === 'guess' ? 'add' : 'delete'](fieldId);
    values.write(patch);
  }

  function followCountry(group: AddressGroup, before: FormValues) {
    const after = values.read();
    const field = group['address-level1'];
    const [oldCountry, country] = [countryIn(group, before), countryIn(group, after)];
    if (!field || oldCountry === country) return;
    const first = left.get(field.id);
    if (!first) left.set(field.id, { country: oldCountry, region: textIn(group, 'address-level1', before) });
    const region = first?.country === country ? first.region : regionAfterCountryChange(group, before, after);
    if (region !== undefined) values.write({ [field.id]: region });
  }

  async function lookUpPostalCode(group: AddressGroup, before: FormValues) {
    const request = postalLookupOf(stateOf(group), before);
    if (!request) return;
    const signal = lookups.startPostalCode(request.fieldId);
    const typed = values.read()[request.fieldId];
    const [first] = await lookup.suggest(request.query, signal);
    const parts = first && !signal.aborted && (await lookup.resolve(first, signal));
    if (!parts || signal.aborted || values.read()[request.fieldId] !== typed) return;
    write(applyPostalLookup(stateOf(group), request, parts) ?? {}, 'guess');
  }

  function abortAll() {
    lookups.abortAll();
    left.clear();
  }

  return {
    abortAll,

    change(fieldId: string, value: string) {
      const before = values.read();
      write({ [fieldId]: value }, 'user');
      for (const group of groups) {
        const slot = slotOfField(group, fieldId);
        if (!slot) continue;
        lookups.cancelPick();
        followCountry(group, before);
        const changed = values.read();
        const patch = autofillAddress({
          ...stateOf(group),
          slot,
          previousText: textIn(group, slot, before),
          contacts: contacts(),
          // Once a contact has given the country, the next key mustn't reset it to the default.
          defaultCountry: textIn(group, 'country-name', changed) === '' ? homeCountry : undefined,
        });
        const isPaste = Object.hasOwn(patch, fieldId);
        write(patch, isPaste ? 'user' : 'guess');
        if (isPaste) followCountry(group, changed);
        if (slot !== 'country-name') left.clear();
        if (slot === 'postal-code') void lookUpPostalCode(group, before);
      }
    },

    async pick(group: AddressGroup, suggestion: AddressSuggestion) {
      const signal = lookups.startPick();
      write(applyAddressSuggestion(group, suggestion, undefined), 'user');
      const parts = await lookup.resolve(suggestion, signal);
      if (!signal.aborted) write(applyAddressSuggestion(group, suggestion, parts), 'user');
    },

    replace(group: AddressGroup, address: PostalAddress) {
      abortAll();
      write(wholeAddressValuesOf(group, address), 'user');
    },
  };
}
