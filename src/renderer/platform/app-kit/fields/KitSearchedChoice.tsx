import { type ComponentProps, useMemo, useState } from 'react';
import { useChoiceByTab } from '../../../../foundation/page/useChoiceByTab.ts';
import { searchOptions, useTypeahead } from '../../../../foundation/page/useTypeahead.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { SearchMenu } from '../../ui-kit/search-menu/SearchMenu.tsx';
import './KitChoice.css';
import './KitInput.css';
import { text } from './messages.ts';

interface ChoiceOption {
  value: string;
  label: string;
}

interface KitSearchedChoiceProps extends Omit<ComponentProps<'button'>, 'onChange'> {
  label: string;
  options: readonly ChoiceOption[];
  value: string;
  /** Shown in place of the chosen option's label. */
  shown?: string;
  placeholder?: string;
  onChange(value: string): void;
}

export function KitSearchedChoice({
  options,
  value,
  label,
  shown,
  placeholder,
  onChange,
  ...button
}: KitSearchedChoiceProps) {
  const say = useTranslate();
  const chooseByLetter = useTypeahead(options, value, onChange);
  const chooseByTab = useChoiceByTab();
  const [query, setQuery] = useState('');
  const group = useMemo(() => ({ id: 'options', items: searchOptions(options, query) }), [options, query]);
  const catalog = useMemo(() => ({ type: 'grouped' as const, groups: [group] }), [group]);
  const chosen = shown ?? options.find((option) => option.value === value)?.label ?? value;
  return (
    <div className="tamb-kit-choice" onKeyDownCapture={chooseByTab}>
      <SearchMenu.Root
        catalog={catalog}
        filter={null}
        getLabel={(option: ChoiceOption) => option.label}
        onQueryChange={setQuery}
      >
        <SearchMenu.Trigger>
          <button
            {...button}
            type="button"
            role="combobox"
            className="tamb-kit-input"
            aria-label={label}
            data-placeholder={chosen ? undefined : ''}
            onKeyDown={chooseByLetter}
          >
            {chosen || placeholder}
          </button>
        </SearchMenu.Trigger>
        <SearchMenu.Content aria-label={label} minWidth={260}>
          <SearchMenu.Input placeholder={say(text.search)} />
          <SearchMenu.List>
            <SearchMenu.Section group={group}>
              {(option: ChoiceOption) => (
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
