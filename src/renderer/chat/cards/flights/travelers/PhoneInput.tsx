import { type ComponentProps, useState } from 'react';
import { KitInput } from '../../../../platform/app-kit/fields/KitInput.tsx';
import { KitPhoneField } from '../../../../platform/app-kit/fields/KitPhoneField.tsx';
import { regionOfPhone, withCallingCodeOf } from '../../../../platform/app-kit/fields/phoneCountry.ts';

interface PhoneInputProps extends Omit<ComponentProps<typeof KitInput>, 'onChange'> {
  label: string;
  value: string;
  readOnly: boolean;
  onChange(value: string): void;
}

/** The calling code is part of what is typed, so the field shows just what will be sent. */
export function PhoneInput({ label, onChange, ...input }: PhoneInputProps) {
  const [picked, pick] = useState('');
  return (
    <KitPhoneField
      label={label}
      region={regionOfPhone(input.value, picked)}
      disabled={input.readOnly}
      onRegionChange={(region) => {
        pick(region);
        onChange(withCallingCodeOf(region, input.value));
      }}
    >
      <KitInput {...input} type="tel" dir="ltr" onChange={(event) => onChange(event.target.value)} />
    </KitPhoneField>
  );
}
