import { useMemo } from 'react';
import type { UserFormField } from '../../../card-formats/forms/userForm.ts';
import { countryOptions } from '../../../foundation/model/postal/countries.ts';
import { SearchedChoice } from '../../commerce/forms/controls/choices.tsx';
import type { ControlProps } from '../../commerce/forms/controls/controlProps.ts';
import { TextControl } from '../../commerce/forms/controls/TextControl.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { callingCodeOf, isKnownRegion } from './phoneRegions.ts';

interface PhoneControlProps extends ControlProps {
  field: UserFormField;
  region: string;
  onRegionChange(region: string): void;
}

export function PhoneControl({ field, region, onRegionChange, ...control }: PhoneControlProps) {
  const { say, locale } = useTexts();
  const regions = useMemo(
    () =>
      countryOptions(locale)
        .filter(({ value }) => isKnownRegion(value))
        .map(({ value, label }) => ({ value, label: `${label} +${callingCodeOf(value)}` })),
    [locale],
  );
  return (
    <div className="tamb-user-form__phone">
      <SearchedChoice
        label={say(text.callingCode, { label: field.label })}
        options={regions}
        value={region}
        shown={`${region} +${callingCodeOf(region)}`}
        disabled={control.disabled}
        onChange={onRegionChange}
      />
      <TextControl {...control} field={field} fields={[field]} />
    </div>
  );
}
