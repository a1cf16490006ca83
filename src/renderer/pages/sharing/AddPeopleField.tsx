import { type KeyboardEvent, useId, useState } from 'react';
import type { CanvasSharePrincipal } from '../../../contracts/host/pages.ts';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { peopleSearch } from '../../platform/search/people.ts';
import { text } from './messages.ts';
import { PeopleMark } from './parts.tsx';
import { principalKeyOf } from './planAccess.ts';
import type { KnownPrincipal } from './usePrincipals.ts';

const MOST_SHOWN = 8;

export interface AddPeopleFieldProps {
  candidates: readonly KnownPrincipal[];
  isDisabled: boolean;
  onAdd(principal: CanvasSharePrincipal): void;
}

export function AddPeopleField({ candidates, isDisabled, onAdd }: AddPeopleFieldProps) {
  const { say, locale } = useTexts();
  const listId = useId();
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(false);
  const [activeAt, setActiveAt] = useState(0);
  const found = peopleSearch(candidates, query, locale, ({ name, detail }) => ({
    name,
    email: detail,
  })).slice(0, MOST_SHOWN);
  const active = found[Math.min(activeAt, found.length - 1)];
  const idOf = (one: KnownPrincipal) => `${listId}-${principalKeyOf(one.principal)}`;

  const close = () => {
    setOpen(false);
    setActiveAt(0);
  };
  const add = (one: KnownPrincipal) => {
    setQuery('');
    close();
    onAdd(one.principal);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step !== 0) {
      if (isOpen && found.length > 0) setActiveAt((activeAt + step + found.length) % found.length);
      setOpen(true);
    } else if (event.key === 'Enter' && isOpen && active) add(active);
    else if (event.key === 'Escape' && isOpen) close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <div className="tamb-page-share__add">
      <KitInput
        role="combobox"
        aria-label={say(text.addPeople)}
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={isOpen && active ? idOf(active) : undefined}
        placeholder={say(text.addPeople)}
        spellCheck={false}
        disabled={isDisabled}
        value={query}
        onChange={(event) => {
          setQuery(event.target.value);
          setActiveAt(0);
          setOpen(true);
        }}
        onClick={() => setOpen(true)}
        onBlur={close}
        onKeyDown={onKeyDown}
      />
      {isOpen && (
        // The field keeps the focus.
        <div
          id={listId}
          role="listbox"
          tabIndex={-1}
          aria-label={say(text.candidates)}
          onMouseDown={(event) => event.preventDefault()}
        >
          {found.map((one, at) => (
            <div
              key={principalKeyOf(one.principal)}
              id={idOf(one)}
              role="option"
              tabIndex={-1}
              aria-selected={one === active}
              className="tamb-page-share__row"
              onMouseMove={() => setActiveAt(at)}
              onClick={() => add(one)}
              onKeyDown={onKeyDown}
            >
              <PeopleMark known={one} />
              <div>
                <KitText level="body2" truncate>
                  <bdi>{one.name}</bdi>
                </KitText>
                <KitText level="label" color="tertiary" truncate>
                  <bdi>{one.detail}</bdi>
                </KitText>
              </div>
            </div>
          ))}
          {found.length === 0 && (
            <KitText as="p" level="body2" color="tertiary" role="status">
              {say(text.nobodyFound)}
            </KitText>
          )}
        </div>
      )}
    </div>
  );
}
