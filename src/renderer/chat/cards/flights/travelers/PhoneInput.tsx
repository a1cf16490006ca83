import { type ComponentProps, useState } from 'react';
import { KitInput } from '../../../../platform/app-kit/fields/KitInput.tsx';
import { KitPhoneField } from '../../../../platform/app-kit/fields/KitPhoneField.tsx';
import { regionOfPhone, withCallingCodeOf } from '../../../../platform/app-kit/fields/phoneCountry.ts';

interface PhoneInputProps extends Omit<ComponentProps<typeof KitInput>, 'onChange'> {
  label: string;
  value: string;
  disabled: boolean;
  onChange(value: string): void;
}

/** The calling code is part of what is typed, so the field shows just what will be sent. */
export function PhoneInput({ label, onChange, ...input }: PhoneInputProps) {
  const [picked, pick] = useState({ region: '', typed: '', shown: '' });
  return (
    <KitPhoneField
      label={label}
      region={regionOfPhone(input.value, picked.region)}
      disabled={input.disabled}
      onRegionChange={(region) => {
        // Choosing Switzerland by typing its letters passes Samoa, whose rules would take the 7 out of "079 123 45 67".
        const typed = input.value === picked.shown ? picked.typed : input.value;
        const shown = region === '' ? typed : withCallingCodeOf(region, typed);
        pick({ region, typed, shown });
        onChange(shown);
      }}
    >
      <KitInput
        {...input}
        type="tel"
        dir="ltr"
        onChange={(event) => onChange(event.target.value)}
        onFocus={({ target }) => {
          // Tab selects all, and the number would replace the calling code that was just picked.
          if (/^\+\d+ $/.test(target.value))
            target.setSelectionRange(target.value.length, target.value.length);
        }}
      />
    </KitPhoneField>
  );
}
