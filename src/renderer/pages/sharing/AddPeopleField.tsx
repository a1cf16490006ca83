import { useState } from 'react';
import type { CanvasSharePrincipal } from '../../../contracts/host/pages.ts';
import { useHeldValue } from '../../../foundation/page/useHeldValue.ts';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useSuggestionField } from '../../platform/behaviours/useSuggestionField.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { isSpelledOut, peopleSearch } from '../../platform/search/people.ts';
import { text } from './messages.ts';
import { PeopleMark } from './parts.tsx';
import { principalKeyOf } from './planAccess.ts';
import type { KnownPrincipal } from './usePrincipals.ts';

const MOST_SHOWN = 8;

/** A person without a name goes by their address. */
const namesOf = ({ principal, name, detail }: KnownPrincipal) => {
  if (principal.kind !== 'user') return { name };
  return detail ? { name, email: detail } : { name: '', email: name };
};

export interface AddPeopleFieldProps {
  candidates: readonly KnownPrincipal[];
  /**
   * Nobody can be added just now. The field isn't disabled, since it would lose the focus, and what is typed meanwhile
   * stays.
   */
  isBusy: boolean;
  onAdd(principal: CanvasSharePrincipal): void;
}

export function AddPeopleField({ candidates, isBusy, onAdd }: AddPeopleFieldProps) {
  const { say, locale } = useTexts();
  const [query, setQuery] = useState('');
  const [isWanted, setOpen] = useState(false);
  const isOpen = isWanted && !isBusy;
  const offered = useHeldValue(candidates, isOpen);
  const found = peopleSearch(offered, query, locale, ({ name, detail }) => ({
    name,
    email: detail,
  })).slice(0, MOST_SHOWN);
  const { fieldProps, listProps, optionProps } = useSuggestionField({
    isOpen,
    setOpen,
    rows: found,
    keyOf: ({ principal }) => principalKeyOf(principal),
    best: found.find((one) => isSpelledOut(namesOf(one), query, locale)),
    onType: setQuery,
    onPick({ principal }) {
      setQuery('');
      // They may have been added since the list opened, or have left the team.
      const key = principalKeyOf(principal);
      if (candidates.some((one) => principalKeyOf(one.principal) === key)) onAdd(principal);
    },
  });

  return (
    <div className="tamb-page-share__add">
      <KitInput
        {...fieldProps}
        aria-label={say(text.addPeople)}
        placeholder={say(text.addPeople)}
        value={query}
      />
      {isOpen && (
        <div {...listProps} tabIndex={-1} aria-label={say(text.candidates)}>
          {found.map((one) => (
            <div key={principalKeyOf(one.principal)} {...optionProps(one)} className="tamb-page-share__row">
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
