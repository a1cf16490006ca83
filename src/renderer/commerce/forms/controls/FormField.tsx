import { type ReactNode, use } from 'react';
import { addressSlotOf } from '../../../../card-formats/forms/fieldRoles.ts';
import type { UserFormField } from '../../../../card-formats/forms/userForm.ts';
import { KitField } from '../../../platform/app-kit/fields/KitField.tsx';
import { KitSearchedChoice } from '../../../platform/app-kit/fields/KitSearchedChoice.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { AddressContext, useAddressOptions } from '../address/addressContext.ts';
import { StreetInput } from '../address/StreetInput.tsx';
import { text } from '../messages.ts';
import { CheckboxRow } from './CheckboxRow.tsx';
import { PlainChoice } from './PlainChoice.tsx';
import type { ControlProps } from './controlProps.ts';
import { TextControl } from './TextControl.tsx';

export interface FormFieldProps {
  field: UserFormField;
  /** All fields of the form, since those of a sign-in form are typed in differently. */
  fields: readonly UserFormField[];
  value: string;
  /** What is wrong with the value. */
  error?: string;
  canAct: boolean;
  onValueChange(fieldId: string, value: string): void;
  /** Draws the caller's own control under the label. */
  children?(control: ControlProps): ReactNode;
}

/** A field with its label, the control that its type asks for, and its error. */
export function FormField({ field, fields, value, error, canAct, onValueChange, children }: FormFieldProps) {
  const { label, required: isRequired, placeholder } = field;
  const labelled = { label, error, isRequired, requirementMarker: 'asterisk' } as const;
  const onChange = (next: string) => onValueChange(field.id, next);
  if (field.type === 'checkbox')
    return (
      <CheckboxRow
        {...labelled}
        name={field.id}
        hint={placeholder}
        isChecked={value === 'true'}
        disabled={!canAct}
        onChange={(isChecked) => onChange(String(isChecked))}
      />
    );
  return (
    <KitField {...labelled}>
      {({ required, ...tie }) => {
        const control = {
          ...tie,
          value,
          placeholder,
          onChange,
          disabled: !canAct,
          'aria-required': required,
        };
        return children ? children(control) : <FieldControl {...control} field={field} fields={fields} />;
      }}
    </KitField>
  );
}

function FieldControl({
  field,
  fields,
  ...control
}: ControlProps & Pick<FormFieldProps, 'field' | 'fields'>) {
  const say = useTranslate();
  const { options, searches } = useAddressOptions(field);
  const suggester = use(AddressContext)?.suggesterFor(field.id);
  if (searches) {
    const hint = addressSlotOf(field) === 'country-name' ? say(text.country) : undefined;
    return (
      <KitSearchedChoice
        {...control}
        placeholder={field.placeholder ?? hint}
        label={field.label}
        options={options}
      />
    );
  }
  if (options.length > 0) return <PlainChoice {...control} name={field.id} options={options} />;
  if (suggester) return <StreetInput {...control} name={field.id} suggester={suggester} />;
  return <TextControl {...control} field={field} fields={fields} />;
}
