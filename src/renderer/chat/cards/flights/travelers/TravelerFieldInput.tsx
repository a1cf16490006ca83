import { GENDERS } from '../../../../../card-formats/flights/flightTravelersReply.ts';
import { KitField } from '../../../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../../../platform/app-kit/fields/KitInput.tsx';
import { homeLocaleOf } from '../../../../platform/messages/homeLocale.ts';
import { useTexts } from '../../../../platform/messages/useTranslate.ts';
import { SegmentedControl } from '../../../../platform/ui-kit/choices/SegmentedControl.tsx';
import type { TravelerField } from './travelerSections.ts';
import { text } from './messages.ts';
import { PhoneInput } from './PhoneInput.tsx';
import { type FieldIssue, formFieldIssueText } from './travelerFields.ts';

const INPUTS = {
  givenName: {},
  familyName: {},
  bornOn: { type: 'date', max: '9999-12-31' },
  email: { type: 'email', dir: 'ltr' },
};

export interface TravelerFieldInputProps {
  field: TravelerField;
  value: string;
  issue: FieldIssue | undefined;
  isClosed: boolean;
  onChange(value: string): void;
  onLeave(): void;
}

export function TravelerFieldInput({
  field,
  value,
  issue,
  isClosed,
  onChange,
  onLeave,
}: TravelerFieldInputProps) {
  const texts = useTexts();
  const label = texts.say(text[field]);
  return (
    <KitField label={label} error={issue && formFieldIssueText(issue, texts)} isRequired>
      {(control) => {
        if (field === 'gender')
          return (
            <SegmentedControl
              id={control.id}
              aria-label={label}
              aria-invalid={issue && true}
              fullWidth
              value={value}
              disabled={isClosed}
              onValueChange={onChange}
            >
              {GENDERS.map((gender) => (
                <SegmentedControl.Item key={gender} value={gender}>
                  {texts.say(text[gender])}
                </SegmentedControl.Item>
              ))}
            </SegmentedControl>
          );
        const input = {
          ...control,
          'aria-invalid': issue && true,
          autoComplete: 'off',
          spellCheck: false,
          lang: homeLocaleOf(texts.locale),
          value,
          // Disabled, not read-only: what the user types next for the Bot would be lost in a read-only field.
          disabled: isClosed,
          onBlur: onLeave,
        };
        if (field === 'phone') return <PhoneInput {...input} {...{ label, onChange }} />;
        return <KitInput {...input} {...INPUTS[field]} onChange={(event) => onChange(event.target.value)} />;
      }}
    </KitField>
  );
}
