import { Combobox } from '@base-ui/react/combobox';
import { Select } from '@base-ui/react/select';
import { type KeyboardEvent, useMemo, useRef, useState } from 'react';
import { countryOptions } from '../../../foundation/model/postal/countries.ts';
import { useChoiceByTab } from '../../../foundation/page/useChoiceByTab.ts';
import { searchOptions, useTypeahead } from '../../../foundation/page/useTypeahead.ts';
import { useCommerce } from '../CommerceProvider.tsx';
import {
  ComboboxContent,
  ComboboxEmpty,
  ComboboxItem,
  ComboboxList,
  ComboboxTrigger,
} from '../design/controls/Combobox.tsx';
import { comboboxFieldVariants } from '../design/controls/fieldLook.ts';
import { SelectContent, SelectItem, SelectTrigger } from '../design/controls/Select.tsx';
import { TextInput, type TextInputProps } from '../design/controls/TextInput.tsx';
import { InPlaceModalContainer } from '../design/inPlaceContainer.tsx';
import { useTranslation } from '../texts/translation.tsx';
import type { AddressFieldValues, AddressForm } from './addressForm.ts';
import { AddressTypeahead } from './AddressTypeahead.tsx';
import { Field, type FieldControl } from './Field.tsx';
import { text } from './messages.ts';

export interface AddressFieldsProps {
  form: AddressForm;
  /** False until somebody has tried to save. */
  showsProblems: boolean;
  disabled: boolean;
  hasFixedCountry: boolean;
}

export function AddressFields({ form, showsProblems, disabled, hasFixedCountry }: AddressFieldsProps) {
  const { t } = useTranslation();
  const { client, locale } = useCommerce();
  const countries = useMemo(
    () => new Map(countryOptions(locale).map(({ value, label }) => [value, label])),
    [locale],
  );
  const { fields, states } = form;
  const chooseState = (state: string) => form.setFields({ state }, { typed: false });
  const chooseStateByLetter = useTypeahead(states, fields.state, chooseState);
  const stateList = useFormList();
  const shown = (problem: string | false) => (showsProblems && problem ? problem : undefined);
  const input = (name: keyof AddressFieldValues) => ({
    name,
    disabled,
    autoComplete: 'off',
    value: fields[name],
    onChange: (event: React.ChangeEvent<HTMLInputElement>) => form.setFields({ [name]: event.target.value }),
    onBlur: form.commit,
  });
  return (
    <>
      <Field label={t(text.country)} problem={shown(form.countryMissing && t(text.chooseCountry))}>
        {(control) => (
          <CountryChoice
            {...{ control, countries }}
            value={fields.country}
            onChange={(country) => form.setFields({ country }, { typed: false })}
            disabled={disabled || hasFixedCountry}
          />
        )}
      </Field>
      <Field label={t(text.street)} problem={shown(form.streetMissing && t(text.enterStreet))}>
        {(control) =>
          client.servesAddressSearch && fields.country ? (
            <AddressTypeahead key={fields.country} {...{ control, form, disabled }} />
          ) : (
            <AddressInput
              control={control}
              {...input('addressLine1')}
              value={form.street}
              onChange={({ target }) => form.typeStreet(target.value)}
            />
          )
        }
      </Field>
      {states.length > 0 && (
        <Field label={t(text.state)} problem={shown(form.stateMissing && t(text.chooseState))}>
          {(control) => (
            <Select.Root
              items={states}
              value={fields.state || null}
              onValueChange={(state) => chooseState(state ?? '')}
              disabled={disabled}
              actionsRef={stateList.actions}
            >
              <SelectTrigger ref={stateList.trigger} {...control} onKeyDown={chooseStateByLetter} />
              <InPlaceModalContainer>
                {(container) => (
                  <SelectContent container={container} onKeyDownCapture={stateList.leaveByTab}>
                    {states.map(({ value, label }) => (
                      <SelectItem key={value} value={value}>
                        {label}
                      </SelectItem>
                    ))}
                  </SelectContent>
                )}
              </InPlaceModalContainer>
            </Select.Root>
          )}
        </Field>
      )}
      <div className="zell-credits-pair">
        <Field label={t(text.city)} problem={shown(form.cityMissing && t(text.enterCity))}>
          {(control) => <AddressInput control={control} {...input('city')} />}
        </Field>
        <Field
          label={t(text.postalCode)}
          problem={shown(
            (form.postalMissing && t(text.enterPostalCode)) ||
              (form.postalMalformed && t(text.malformedPostalCode)),
          )}
        >
          {(control) => <AddressInput control={control} {...input('postalCode')} />}
        </Field>
      </div>
    </>
  );
}

const AddressInput = ({ control, ...input }: { control: FieldControl } & TextInputProps) => (
  <TextInput {...input} {...control} error={control['aria-invalid'] === true} />
);

/** A list that Tab leaves for the next field. */
function useFormList() {
  const trigger = useRef<HTMLButtonElement>(null);
  const actions = useRef<Select.Root.Actions>(null);
  const chooseByTab = useChoiceByTab();
  const leaveByTab = (event: KeyboardEvent) => {
    chooseByTab(event);
    if (event.key !== 'Tab' || event.nativeEvent.isComposing) return;
    // From there, the browser goes on to the next field.
    trigger.current?.focus();
    actions.current?.close();
  };
  return { trigger, actions, leaveByTab };
}

function CountryChoice(props: {
  control: FieldControl;
  countries: ReadonlyMap<string, string>;
  value: string;
  onChange(country: string): void;
  disabled: boolean;
}) {
  const { control, countries, value, onChange, disabled } = props;
  const { t } = useTranslation();
  const options = useMemo(() => [...countries].map(([code, label]) => ({ value: code, label })), [countries]);
  const chooseByLetter = useTypeahead(options, value, onChange);
  const { trigger, actions, leaveByTab } = useFormList();
  const [query, setQuery] = useState('');
  const found = useMemo(() => searchOptions(options, query).map(({ value: code }) => code), [options, query]);
  return (
    <Combobox.Root
      items={[...countries.keys()]}
      filteredItems={found}
      onInputValueChange={setQuery}
      autoHighlight
      itemToStringLabel={(country: string) => countries.get(country) ?? country}
      value={value || null}
      onValueChange={(country) => country && onChange(country)}
      disabled={disabled}
      actionsRef={actions}
    >
      <ComboboxTrigger ref={trigger} {...control} onKeyDown={chooseByLetter} />
      <InPlaceModalContainer>
        {(container) => (
          <ComboboxContent container={container} aria-label={t(text.country)} onKeyDownCapture={leaveByTab}>
            <Combobox.Input
              aria-label={t(text.findCountry)}
              placeholder={t(text.findCountry)}
              className={comboboxFieldVariants({ size: 'sm' })}
              onKeyDown={(event) => {
                if (event.key !== ' ' || event.currentTarget.value) return;
                // The primitive would take a space as choosing the highlighted row.
                event.preventBaseUIHandler();
                event.preventDefault();
              }}
            />
            <ComboboxEmpty>{t(text.noCountry)}</ComboboxEmpty>
            <ComboboxList className="zell-countries">
              {(country: string) => (
                <ComboboxItem key={country} value={country}>
                  {countries.get(country)}
                </ComboboxItem>
              )}
            </ComboboxList>
          </ComboboxContent>
        )}
      </InPlaceModalContainer>
    </Combobox.Root>
  );
}
