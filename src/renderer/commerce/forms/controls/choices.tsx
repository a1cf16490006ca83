import { useMemo } from 'react';
import type { FieldOption } from '../../../../card-formats/forms/userForm.ts';
import '../../../platform/app-kit/fields/KitInput.css';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { SearchMenu } from '../../../platform/ui-kit/search-menu/SearchMenu.tsx';
import { text } from '../messages.ts';
import type { ControlProps } from './controlProps.ts';
import './controls.css';

interface ChoiceProps extends ControlProps {
  options: readonly FieldOption[];
}

export function PlainChoice({ options, onChange, ...select }: ChoiceProps & { name: string }) {
  const { placeholder = '', ...attributes } = select;
  const hasBlank = options.some(({ value }) => value === '');
  return (
    <div className="tamb-form-choice">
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

interface SearchedChoiceProps extends ChoiceProps {
  label: string;
  /** In the place of the chosen option's label. */
  shown?: string;
}

export function SearchedChoice({
  options,
  value,
  label,
  shown,
  placeholder,
  onChange,
  ...button
}: SearchedChoiceProps) {
  const say = useTranslate();
  const group = useMemo(() => ({ id: 'options', items: [...options] }), [options]);
  const catalog = useMemo(() => ({ type: 'grouped' as const, groups: [group] }), [group]);
  const chosen = shown ?? options.find((option) => option.value === value)?.label ?? value;
  return (
    <div className="tamb-form-choice">
      <SearchMenu.Root catalog={catalog} getLabel={(option: FieldOption) => option.label}>
        <SearchMenu.Trigger>
          <button
            {...button}
            type="button"
            role="combobox"
            className="tamb-kit-input"
            aria-label={label}
            data-placeholder={chosen ? undefined : ''}
          >
            {chosen || placeholder}
          </button>
        </SearchMenu.Trigger>
        <SearchMenu.Content aria-label={label} minWidth={260}>
          <SearchMenu.Input placeholder={say(text.search)} />
          <SearchMenu.List>
            <SearchMenu.Section group={group}>
              {(option: FieldOption) => (
                <SearchMenu.Item
                  key={option.value}
                  value={option}
                  trailing={option.value === value && <Icon name="check" size="sm" />}
                  onSelect={() => onChange(option.value)}
                >
                  {option.label}
                </SearchMenu.Item>
              )}
            </SearchMenu.Section>
          </SearchMenu.List>
          <SearchMenu.EmptyState>{say(text.noMatch)}</SearchMenu.EmptyState>
        </SearchMenu.Content>
      </SearchMenu.Root>
      <Icon name="chevron-down" size="xs" aria-hidden />
    </div>
  );
}
