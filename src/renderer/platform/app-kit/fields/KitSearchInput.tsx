import type { ComponentPropsWithRef } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { focusFieldBeside } from '../../ui-kit/fields/focusFieldBeside.ts';
import { InputGroup } from '../../ui-kit/fields/InputGroup.tsx';
import { text } from './messages.ts';

interface KitSearchInputProps
  extends Omit<ComponentPropsWithRef<typeof InputGroup.Input>, 'value' | 'placeholder' | 'aria-label'> {
  label: string;
  query: string;
  onQueryChange(query: string): void;
}

/** Searches a list. A button empties the field, and leaves the focus in it. */
export function KitSearchInput({ label, query, onQueryChange, ...input }: KitSearchInputProps) {
  const say = useTranslate();
  return (
    <InputGroup.Root>
      <InputGroup.Icon icon="search" />
      <InputGroup.Input
        role="searchbox"
        autoComplete="off"
        spellCheck={false}
        onChange={({ target }) => onQueryChange(target.value)}
        {...input}
        aria-label={label}
        placeholder={label}
        value={query}
      />
      {query !== '' && (
        <InputGroup.IconButton
          icon="x"
          variant="ghost"
          aria-label={say(text.clear)}
          onClick={({ currentTarget }) => {
            // The button disappears, and would take the focus along.
            focusFieldBeside(currentTarget);
            onQueryChange('');
          }}
        />
      )}
    </InputGroup.Root>
  );
}
