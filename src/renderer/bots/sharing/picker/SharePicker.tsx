import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useHeldValue } from '../../../../foundation/page/useHeldValue.ts';
import type { BotShareDetails } from '../../../client/sharing/vocabulary.ts';
import { avatarPx } from '../../../platform/app-kit/avatar/sizes.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { PersonOption } from '../../../platform/app-kit/info-pane/PersonOption.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { keepFocusInField, useSuggestionField } from '../../../platform/behaviours/useSuggestionField.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { isSpelledOut } from '../../../platform/search/people.ts';
import { PersonRow } from '../../search-menus/PersonRow.tsx';
import { keyOfItem, nameOfItem, type PeoplePaging, type PickerItem } from './candidates.ts';
import { text } from './messages.ts';
import { type PickerSection, pickerSearchSectionsOf, pickerSectionsOf } from './sections.ts';
import { ItemAvatar } from './shareAvatars.tsx';
import { type SearchedBot, useShareCandidates } from './useShareCandidates.ts';

const sectionTitles = {
  'bot-team-people': text.onTheTeam,
  people: text.people,
  groups: text.groups,
  teams: text.teams,
  organization: text.organization,
} satisfies Record<PickerSection['value'], unknown>;

interface SharePickerProps {
  details: BotShareDetails;
  bot: SearchedBot | null;
  /** Stands in the field, at its end. */
  roleMenu: ReactNode;
  /** Resolves to whether the item was taken; otherwise the query stays. */
  onPick(item: PickerItem): Promise<boolean>;
  /** What the list of candidates covers while it is open. */
  children: ReactNode;
}

export function SharePicker({ details, bot, roleMenu, onPick, children }: SharePickerProps) {
  const { say, locale } = useTexts();
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(false);
  const members = useHeldValue(details.members, isOpen);
  const candidates = useShareCandidates({ ...details, members }, bot, query);
  const sections = query.trim()
    ? pickerSearchSectionsOf(candidates, query, locale)
    : pickerSectionsOf(candidates, bot?.access.botTeam !== undefined);
  const items = sections.flatMap((section) => section.items);
  // A whole organization is let in only when it is chosen.
  const best = items.find(
    (item) =>
      item.kind !== 'organization' &&
      isSpelledOut(item.kind === 'person' ? item.person : { name: nameOfItem(item) }, query, locale),
  );
  const pick = async (item: PickerItem) => {
    // A teammate may have added them meanwhile, perhaps in another role, which nobody has asked to change.
    const isListed = details.members.some((member) => keyOfItem(member) === keyOfItem(item));
    if (isListed || (await onPick(item))) setQuery((typed) => (typed === query ? '' : typed));
  };
  const { fieldProps, listProps, optionProps } = useSuggestionField({
    isOpen,
    setOpen,
    rows: items,
    keyOf: keyOfItem,
    best,
    onType: setQuery,
    onPick: (item) => void pick(item),
  });

  return (
    <>
      <div className="tamb-share-field">
        <KitInput
          {...fieldProps}
          aria-label={say(text.addPeople)}
          placeholder={say(text.addPeople)}
          value={query}
        />
        {roleMenu}
      </div>
      {isOpen && (
        <div className="tamb-share-picker" role="presentation" onMouseDown={keepFocusInField}>
          <div {...listProps} aria-label={say(text.candidates)}>
            {sections.map(({ value, items: shown, size }) => (
              <div key={value} role="group" aria-label={say(sectionTitles[value])}>
                <KitText as="div" level="label" color="tertiary" weight="medium" aria-hidden>
                  {say(sectionTitles[value])}
                </KitText>
                {shown.map((item, index) => (
                  <div
                    key={keyOfItem(item)}
                    {...optionProps(item)}
                    aria-posinset={index + 1}
                    aria-setsize={size}
                  >
                    <ItemLine item={item} />
                  </div>
                ))}
              </div>
            ))}
          </div>
          {candidates.peopleState ? (
            <PagingLine paging={candidates.peopleState} />
          ) : (
            items.length === 0 && (
              <KitText as="p" level="body2" color="tertiary" role="status">
                {say(query.trim() ? text.nobodyFound : text.nobodyLeft)}
              </KitText>
            )
          )}
        </div>
      )}
      <div className="tamb-share-panel__sections" hidden={isOpen}>
        {children}
      </div>
    </>
  );
}

/** The detail that tells an item from others of the same name. */
export function useItemDetail() {
  const say = useTranslate();
  return (item: PickerItem): string | undefined => {
    if (item.kind === 'person') return item.person.name.trim() ? item.person.email : undefined;
    if (item.kind === 'group')
      return item.memberCount === undefined ? undefined : say(text.memberCount, { count: item.memberCount });
    return say(item.kind === 'organization' ? text.wholeOrganization : text.wholeTeam);
  };
}

function ItemLine({ item }: { item: PickerItem }) {
  const detail = useItemDetail()(item);
  const name = nameOfItem(item);
  if (item.kind !== 'person')
    return (
      <PersonOption
        avatar={<ItemAvatar item={item} size={avatarPx('md')} />}
        level="body2"
        {...{ name, detail }}
      />
    );
  const person = { displayName: name, email: detail ?? '', avatarDataUrl: item.person.avatarSrc };
  return <PersonRow person={person} level="body2" isEmailTooltipped />;
}

/** Asks for the next page when it is scrolled into view. */
function PagingLine({ paging: { status, loadMore } }: { paging: PeoplePaging }) {
  const say = useTranslate();
  const line = useRef<HTMLParagraphElement>(null);
  const onShown = useEffectEvent(loadMore);
  useEffect(() => {
    if (status !== 'has-more' || !line.current) return;
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && onShown());
    observer.observe(line.current);
    return () => observer.disconnect();
  }, [status]);
  return (
    <KitText ref={line} as="p" level="body2" color="tertiary" role="status">
      {say(status === 'failed' ? text.searchFailed : text.searching)}
      {status === 'failed' && (
        <Button size="sm" tabIndex={-1} onClick={loadMore}>
          {say(text.tryAgain)}
        </Button>
      )}
    </KitText>
  );
}
