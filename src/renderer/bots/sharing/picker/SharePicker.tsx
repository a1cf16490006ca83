import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from 'react';
import type { BotShareDetails } from '../../../client/sharing/vocabulary.ts';
import { avatarPx } from '../../../platform/app-kit/avatar/sizes.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { PersonOption } from '../../../platform/app-kit/info-pane/PersonOption.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { PersonRow } from '../../../settings-rows/search-menus/PersonRow.tsx';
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
  const listId = useId();
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(false);
  const [activeKey, setActiveKey] = useState<string | null>(null);
  const candidates = useShareCandidates(details, bot, query);
  const sections = query.trim()
    ? pickerSearchSectionsOf(candidates, query, locale)
    : pickerSectionsOf(candidates, bot?.access.botTeam !== undefined);
  const items = sections.flatMap((section) => section.items);
  // Enter takes only a row that was walked to, or the best match of a query.
  const active = items.find((item) => keyOfItem(item) === activeKey) ?? (query.trim() ? items[0] : undefined);
  const idOf = (item: PickerItem) => `${listId}-${keyOfItem(item)}`;

  const close = () => {
    setOpen(false);
    setActiveKey(null);
  };
  const pick = async (item: PickerItem) => {
    close();
    if (await onPick(item)) setQuery((typed) => (typed === query ? '' : typed));
  };
  const walk = (step: 1 | -1) => {
    const from = active ? items.indexOf(active) : Math.min(-step, 0);
    const next = items.at((from + step) % items.length);
    setOpen(true);
    setActiveKey(next ? keyOfItem(next) : null);
    if (next) document.getElementById(idOf(next))?.scrollIntoView({ block: 'nearest' });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') walk(event.key === 'ArrowDown' ? 1 : -1);
    else if (event.key === 'Enter' && isOpen && active) void pick(active);
    else if (event.key === 'Escape' && isOpen) close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <>
      <div className="tamb-share-field">
        <KitInput
          role="combobox"
          aria-label={say(text.addPeople)}
          aria-autocomplete="list"
          aria-expanded={isOpen}
          aria-controls={isOpen ? listId : undefined}
          aria-activedescendant={isOpen && active ? idOf(active) : undefined}
          placeholder={say(text.addPeople)}
          spellCheck={false}
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            setActiveKey(null);
            setOpen(true);
          }}
          onClick={() => setOpen(true)}
          onBlur={close}
          onKeyDown={onKeyDown}
        />
        {roleMenu}
      </div>
      {isOpen && (
        // The field keeps the focus.
        <div
          className="tamb-share-picker"
          role="presentation"
          onMouseDown={(event) => event.preventDefault()}
        >
          <div id={listId} role="listbox" aria-label={say(text.candidates)}>
            {sections.map(({ value, items: shown, size }) => (
              <div key={value} role="group" aria-label={say(sectionTitles[value])}>
                <KitText as="div" level="label" color="tertiary" weight="medium" aria-hidden>
                  {say(sectionTitles[value])}
                </KitText>
                {shown.map((item, index) => (
                  <div
                    key={keyOfItem(item)}
                    id={idOf(item)}
                    role="option"
                    tabIndex={-1}
                    aria-selected={item === active}
                    aria-posinset={index + 1}
                    aria-setsize={size}
                    onMouseMove={() => setActiveKey(keyOfItem(item))}
                    onClick={() => void pick(item)}
                    onKeyDown={onKeyDown}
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

/** What tells an item from others of its name. */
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
