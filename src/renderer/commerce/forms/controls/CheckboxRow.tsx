import { useId } from 'react';
import type { KitFieldProps } from '../../../platform/app-kit/fields/KitField.tsx';
import { text } from '../../../platform/app-kit/fields/messages.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../../platform/ui-kit/choices/Checkbox.tsx';
import './controls.css';

export interface CheckboxRowProps
  extends Pick<KitFieldProps, 'label' | 'hint' | 'error' | 'isRequired' | 'requirementMarker'> {
  name: string;
  isChecked: boolean;
  disabled?: boolean;
  onChange?(isChecked: boolean): void;
}

export function CheckboxRow({
  label,
  hint,
  error,
  isRequired,
  requirementMarker = 'optional',
  isChecked,
  onChange,
  ...checkbox
}: CheckboxRowProps) {
  const say = useTranslate();
  const id = useId();
  const note = error ?? hint;
  return (
    <div className="tamb-form-checkbox">
      <label htmlFor={id}>
        <Checkbox
          {...checkbox}
          id={id}
          checked={isChecked}
          aria-required={isRequired || undefined}
          aria-invalid={error ? true : undefined}
          aria-describedby={note ? `${id}-note` : undefined}
          onCheckedChange={(next) => onChange?.(next)}
        />
        <KitText>
          {label}
          {requirementMarker === 'asterisk' && isRequired && <span aria-hidden> *</span>}
          {requirementMarker === 'optional' && !isRequired && (
            <KitText level="label" color="tertiary">{` ${say(text.optional)}`}</KitText>
          )}
        </KitText>
      </label>
      {note && (
        <KitText id={`${id}-note`} level="label" color={error ? 'red' : 'tertiary'}>
          {note}
        </KitText>
      )}
    </div>
  );
}
