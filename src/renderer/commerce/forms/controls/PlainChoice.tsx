import type { FieldOption } from '../../../../card-formats/forms/userForm.ts';
import '../../../platform/app-kit/fields/KitChoice.css';
import '../../../platform/app-kit/fields/KitInput.css';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { ControlProps } from './controlProps.ts';

interface PlainChoiceProps extends ControlProps {
  name: string;
  options: readonly FieldOption[];
}

export function PlainChoice({ options, onChange, ...select }: PlainChoiceProps) {
  const { placeholder = '', ...attributes } = select;
  const hasBlank = options.some(({ value }) => value === '');
  return (
    <div className="tamb-kit-choice">
      <select {...attributes} className="tamb-kit-input" onChange={({ target }) => onChange(target.value)}>
        {(hasBlank ? options : [{ value: '', label: placeholder }, ...options]).map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
      <Icon name="chevron-down" size="xs" aria-hidden />
    </div>
  );
}
