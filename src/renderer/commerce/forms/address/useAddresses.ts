import { useEffect, useMemo } from 'react';
import type { UserFormField } from '../../../../card-formats/forms/userForm.ts';
import { countryOfLanguageTag, countryOptions } from '../../../../foundation/model/postal/countries.ts';
import { regionsOf } from '../../../../foundation/model/postal/regions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { type AssistantDeps, createAddressAssistant } from './addressAssistant.ts';
import type { AddressControls } from './addressContext.ts';
import { addressGroupsOf, countryIn } from './addressGroups.ts';
import { createAddressLookup } from './addressLookup.ts';
import { countryValueOf } from './fitToField.ts';

interface AddressForm extends Pick<AssistantDeps, 'values' | 'guessed'> {
  fields: readonly UserFormField[];
  /** Once it is false, running lookups end: what is being sent must not change. */
  canAct: boolean;
}

/** Send every edit through `assistant.change`, and give `controls` to `AddressContext`. */
export function useAddresses({ fields, values, guessed, canAct }: AddressForm) {
  const { desktop, orvoBotVault } = useClient();
  const { locale } = useTexts();
  const groups = useMemo(() => addressGroupsOf(fields), [fields]);
  const lookup = useMemo(() => createAddressLookup(desktop), [desktop]);
  const assistant = useMemo(() => {
    const contacts = () => orvoBotVault.savedAddresses.get().map(({ contact }) => contact);
    const homeCountry = countryOfLanguageTag(navigator.language);
    return createAddressAssistant({ groups, values, guessed, contacts, lookup, homeCountry });
  }, [groups, values, guessed, lookup, orvoBotVault]);
  const hasAddress = groups.length > 0;
  const countries = useMemo(
    () =>
      (hasAddress ? countryOptions(locale) : []).map(({ value, label }) => ({
        value: countryValueOf(value),
        label,
      })),
    [hasAddress, locale],
  );

  useEffect(() => (canAct ? assistant.abortAll : undefined), [assistant, canAct]);
  useEffect(() => {
    if (hasAddress && canAct) void orvoBotVault.load();
  }, [hasAddress, canAct, orvoBotVault]);

  const controls: AddressControls = {
    optionsFor(fieldId) {
      for (const group of groups) {
        const { 'country-name': country, 'address-level1': region } = group;
        if (country?.id === fieldId) return country.options ?? countries;
        if (region?.id === fieldId) return region.options ?? regionsOf(countryIn(group, values.read()));
      }
      return undefined;
    },
    suggesterFor(fieldId) {
      const group = groups.find((one) => one['address-line1']?.id === fieldId);
      return (
        group && { suggest: lookup.suggest, pick: (suggestion) => void assistant.pick(group, suggestion) }
      );
    },
  };
  return { groups, assistant, controls };
}
