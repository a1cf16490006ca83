import { Combobox } from '@base-ui/react/combobox';
import { Select } from '@base-ui/react/select';
import { type ReactNode, useId, useMemo } from 'react';
import { countryOptions } from '../../../foundation/model/postal/countries.ts';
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
import { Text } from '../design/Text.tsx';
import { useTranslation } from '../texts/translation.tsx';
import type { AddressFieldValues, AddressForm } from './addressForm.ts';
import { text } from './messages.ts';

export interface AddressFieldsProps {
  form: AddressForm;
  /** Not before somebody has tried to save. */
  showsProblems: boolean;
  disabled: boolean;
  hasFixedCountry: boolean;
}

export function AddressFields({ form, showsProblems, disabled, hasFixedCountry }: AddressFieldsProps) {
  const { t } = useTranslation();
  const { locale } = useCommerce();
  const countries = useMemo(
    () => new Map(countryOptions(locale).map(({ value, label }) => [value, label])),
    [locale],
  );
  const { fields, states } = form;
  const shown = (problem: string | false) => (showsProblems && problem ? problem : undefined);
  const input = (name: keyof AddressFieldValues) => ({
    name,
    disabled,
    autoComplete: 'off',
    value: fields[name],
    onChange: (event: React.ChangeEvent<HTMLInputElement>) => form.setFields({ [name]: event.target.value }),
  });
  return (
    <>
      <Field label={t(text.country)} problem={shown(form.countryMissing && t(text.chooseCountry))}>
        {(control) => (
          <CountryChoice
            {...{ control, countries }}
            value={fields.country}
            onChange={(country) => form.setFields({ country })}
            disabled={disabled || hasFixedCountry}
          />
        )}
      </Field>
      <Field label={t(text.street)} problem={shown(form.streetMissing && t(text.enterStreet))}>
        {(control) => <AddressInput control={control} {...input('addressLine1')} />}
      </Field>
      {states.length > 0 && (
        <Field label={t(text.state)} problem={shown(form.stateMissing && t(text.chooseState))}>
          {(control) => (
            <Select.Root
              items={states}
              value={fields.state || null}
              onValueChange={(state) => form.setFields({ state: state ?? '' })}
              disabled={disabled}
            >
              <SelectTrigger {...control} />
              <InPlaceModalContainer>
                {(container) => (
                  <SelectContent container={container}>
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

interface FieldControl {
  id: string;
  'aria-invalid'?: true;
  'aria-describedby'?: string;
}

const AddressInput = ({ control, ...input }: { control: FieldControl } & TextInputProps) => (
  <TextInput {...input} {...control} error={control['aria-invalid'] === true} />
);

/** A control with its name, and what is wrong with it. */
function Field(props: {
  label: string;
  problem: string | undefined;
  children(control: FieldControl): ReactNode;
}) {
  const { label, problem, children } = props;
  const id = useId();
  return (
    <div className="zell-credits-field">
      <Text as="label" size="subtext1" color="secondary" htmlFor={id}>
        {label}
      </Text>
      {children({
        id,
        ...(problem && { 'aria-invalid': true, 'aria-describedby': `${id}-problem` }),
      })}
      {problem && (
        <Text size="subtext2" color="destructive" role="alert" id={`${id}-problem`}>
          {problem}
        </Text>
      )}
    </div>
  );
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
  return (
    <Combobox.Root
      items={[...countries.keys()]}
      itemToStringLabel={(country: string) => countries.get(country) ?? country}
      value={value || null}
      onValueChange={(country) => country && onChange(country)}
      disabled={disabled}
    >
      <ComboboxTrigger {...control} />
      <InPlaceModalContainer>
        {(container) => (
          <ComboboxContent container={container} aria-label={t(text.country)}>
            <Combobox.Input
              aria-label={t(text.findCountry)}
              placeholder={t(text.findCountry)}
              className={comboboxFieldVariants({ size: 'sm' })}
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
