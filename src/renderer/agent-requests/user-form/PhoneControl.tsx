import type { UserFormField } from '../../../card-formats/forms/userForm.ts';
import type { ControlProps } from '../../commerce/forms/controls/controlProps.ts';
import { TextControl } from '../../commerce/forms/controls/TextControl.tsx';
import { KitPhoneField } from '../../platform/app-kit/fields/KitPhoneField.tsx';

interface PhoneControlProps extends ControlProps {
  field: UserFormField;
  region: string;
  onRegionChange(region: string): void;
}

export const PhoneControl = ({ field, region, onRegionChange, ...control }: PhoneControlProps) => (
  <KitPhoneField label={field.label} disabled={control.disabled} {...{ region, onRegionChange }}>
    <TextControl {...control} field={field} fields={[field]} />
  </KitPhoneField>
);
