import { type ReactElement, type ReactNode, useMemo, useState } from 'react';
import { useHeldValue } from '../../../foundation/page/useHeldValue.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SearchMenu } from '../../platform/ui-kit/search-menu/SearchMenu.tsx';
import { text } from './messages.ts';
import { type ListedPerson, PersonRow } from './PersonRow.tsx';

export interface ItemSearchMenuProps<Item> {
  items: readonly Item[];
  getKey(item: Item): string | number;
  getLabel(item: Item): string;
  render(item: Item): ReactNode;
  search(query: string): readonly Item[];
  label: string;
  searchLabel: string;
  onSelect(item: Item): void;
  trigger: ReactElement;
}

export type PeopleSearchMenuProps<Person> = Omit<
  ItemSearchMenuProps<Person>,
  'getKey' | 'getLabel' | 'render'
>;

export function ItemSearchMenuLive<Item>(props: ItemSearchMenuProps<Item> & { defaultOpen: boolean }) {
  const { items, getKey, getLabel, render, search, label, searchLabel, onSelect, trigger, defaultOpen } =
    props;
  const say = useTranslate();
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(defaultOpen);
  const offered = useHeldValue({ items, search }, isOpen);
  const group = useMemo(
    () => ({ id: 'found', items: query.trim() ? offered.search(query) : offered.items }),
    [offered, query],
  );
  const choose = (item: Item) => {
    // Somebody else may have added it since the menu opened.
    if (items.some((one) => getKey(one) === getKey(item))) onSelect(item);
  };
  return (
    <SearchMenu.Root
      catalog={{ type: 'grouped', groups: [group] }}
      filter={null}
      {...{ getLabel, query }}
      open={isOpen}
      onOpenChange={setOpen}
      onQueryChange={setQuery}
    >
      <SearchMenu.Trigger>{trigger}</SearchMenu.Trigger>
      <SearchMenu.Content aria-label={label} minWidth={260}>
        <SearchMenu.Input placeholder={searchLabel} aria-label={searchLabel} />
        <SearchMenu.List>
          <SearchMenu.Section group={group}>
            {(item: Item) => (
              <SearchMenu.Item key={getKey(item)} value={item} onSelect={() => choose(item)}>
                {render(item)}
              </SearchMenu.Item>
            )}
          </SearchMenu.Section>
        </SearchMenu.List>
        <SearchMenu.EmptyState>{say(text.nobodyFound)}</SearchMenu.EmptyState>
      </SearchMenu.Content>
    </SearchMenu.Root>
  );
}

export function PeopleSearchMenuLive<Person extends ListedPerson>(
  props: PeopleSearchMenuProps<Person> & { defaultOpen: boolean },
) {
  return (
    <ItemSearchMenuLive
      {...props}
      getKey={({ email }) => email}
      getLabel={({ displayName }) => displayName}
      render={(person) => <PersonRow person={person} isEmailTooltipped />}
    />
  );
}
