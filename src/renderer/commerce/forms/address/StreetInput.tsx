import { type ClipboardEvent, type KeyboardEvent, useCallback, useId, useState } from 'react';
import type { AddressSuggestion } from '../../../../contracts/host/addresses.ts';
import { useActiveOptionScroll } from '../../../chat/cards/actions/activeOptionScroll.ts';
import { useClient } from '../../../client/useClient.tsx';
import { dismissOnOutsideInteraction } from '../../../platform/app-kit/info-pane/dismissOutside.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { TextInput } from '../../../platform/ui-kit/fields/TextInput.tsx';
import '../../../platform/ui-kit/floating/floatingSurface.css';
import type { ControlProps } from '../controls/controlProps.ts';
import { text } from '../messages.ts';
import type { StreetSuggester } from './addressContext.ts';
import { useAddressSuggestions } from './useAddressSuggestions.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

/** A free-text field that suggests whole addresses for what is typed. The focus stays in the input. */
export function StreetInput({
  suggester,
  onChange,
  ...input
}: ControlProps & { name: string; suggester: StreetSuggester }) {
  const say = useTranslate();
  const { clock } = useClient();
  const listId = useId();
  // Only what was typed is looked up, not what a paste or a saved address left here.
  const [typed, setTyped] = useState<string>();
  const [activeIndex, setActiveIndex] = useState(-1);
  const { activeOptionRef, markKeyboardNavigation } = useActiveOptionScroll();
  const isEnabled = typed === input.value && !input.disabled;
  const suggestions = useAddressSuggestions({
    text: input.value,
    isEnabled,
    clock,
    suggest: suggester.suggest,
  });
  const active = suggestions[activeIndex];
  const isOpen = suggestions.length > 0;

  const close = useCallback(() => setTyped(undefined), []);
  const showOnTop = useCallback(
    (list: HTMLElement | null) => {
      if (!list) return undefined;
      list.showPopover();
      // A press beside a dialog leaves the focus in the input, so `onBlur` doesn't close the list.
      return dismissOnOutsideInteraction(list.parentElement!, close);
    },
    [close],
  );
  const pick = (suggestion: AddressSuggestion) => {
    close();
    suggester.pick(suggestion);
  };
  const type = (value: string) => {
    setTyped(value);
    setActiveIndex(-1);
    onChange(value);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isOpen || isComposingKey(event.nativeEvent)) return;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') markKeyboardNavigation();
    if (event.key === 'ArrowDown') setActiveIndex((activeIndex + 1) % suggestions.length);
    else if (event.key === 'ArrowUp')
      setActiveIndex((activeIndex > 0 ? activeIndex : suggestions.length) - 1);
    else if (event.key === 'Enter' && active) pick(active);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  // An input turns line breaks into blanks, which would run the parts of an address together.
  const onPaste = (event: ClipboardEvent<HTMLInputElement>) => {
    const lines = event.clipboardData
      .getData('text/plain')
      .trim()
      .split(/\s*\n\s*/);
    if (lines.length < 2) return;
    event.preventDefault();
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    type(value.slice(0, selectionStart ?? 0) + lines.join(', ') + value.slice(selectionEnd ?? 0));
  };

  return (
    <div className="tamb-street">
      <TextInput
        dir="auto"
        {...input}
        role="combobox"
        autoComplete="off"
        spellCheck={false}
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={active && `${listId}-${activeIndex}`}
        onChange={({ target }) => type(target.value)}
        onKeyDown={onKeyDown}
        onPaste={onPaste}
        onBlur={close}
      />
      {isOpen && (
        <div
          ref={showOnTop}
          id={listId}
          popover="manual"
          role="listbox"
          aria-label={say(text.suggestedAddresses)}
          className="ui-floating tamb-street__list"
        >
          {suggestions.map((suggestion, index) => (
            <div
              key={suggestion.id}
              ref={index === activeIndex ? activeOptionRef : undefined}
              id={`${listId}-${index}`}
              role="option"
              tabIndex={-1}
              aria-selected={index === activeIndex}
              className="tamb-street__option"
              onMouseDown={(event) => {
                event.preventDefault();
                pick(suggestion);
              }}
            >
              <KitText dir="auto">{suggestion.title}</KitText>
              <KitText level="label" color="secondary" dir="auto">
                {suggestion.subtitle}
              </KitText>
            </div>
          ))}
        </div>
      )}
    </div>
  );
}
