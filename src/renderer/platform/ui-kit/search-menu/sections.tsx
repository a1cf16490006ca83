import { Combobox as Primitive } from '@base-ui/react/combobox';
import type { ReactNode, Ref } from 'react';
import { isShown } from '../menu/RowLayout.tsx';
import { MenuDivider, SectionHeader } from '../menu/sections.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import type { SearchGroup } from './catalog.ts';
import { SearchMenuContext, type SearchMenuState } from './searchMenuContext.ts';
import { useFilteredGroups } from './visibleSet.ts';

export interface GroupRowsProps<Item> {
  /** One of the groups that the root was given. */
  group: SearchGroup<Item>;
  /** Draws the row of an item. */
  children: (item: Item) => ReactNode;
  ref?: Ref<HTMLDivElement>;
}

export interface SearchMenuSectionProps<Item> extends GroupRowsProps<Item> {
  /** Instead of the group's own title; none when it is null or false. */
  title?: ReactNode;
  trailing?: ReactNode;
}

/** The rows of a group that fit the typed text, under their title. */
export function SearchMenuSection<Item>({
  group,
  title = group.title,
  trailing = group.titleTrailing,
  children,
  ref,
}: SearchMenuSectionProps<Item>) {
  const menu = useRequiredContext(SearchMenuContext, 'SearchMenu.Section', 'SearchMenu.Root');
  if (menu.virtualization) {
    throw new Error(
      'SearchMenu.Section is not supported with virtualization; ' +
        'all groups render through the SearchMenu.List function child',
    );
  }
  const items = useFilteredItems('Section', menu, group);
  if (items.length === 0) return null;
  return (
    <>
      <MenuDivider scope="search-menu" />
      <Primitive.Group ref={ref} items={items} data-search-menu-section="">
        {isShown(title) && (
          <SectionHeader scope="search-menu" trailing={trailing}>
            <Primitive.GroupLabel>{title}</Primitive.GroupLabel>
          </SectionHeader>
        )}
        <Primitive.Collection>{children}</Primitive.Collection>
      </Primitive.Group>
    </>
  );
}

/** A group that stays in sight below the others. */
export function SearchMenuFooter<Item>({ group, children, ref }: GroupRowsProps<Item>) {
  const menu = useRequiredContext(SearchMenuContext, 'SearchMenu.Footer', 'SearchMenu.Root');
  const items = useFilteredItems('Footer', menu, group);
  if (menu.virtualization && groupsOf(menu).at(-1) !== group) {
    throw new Error('SearchMenu.Footer group must be the last Root group with virtualization');
  }
  if (items.length === 0) return null;
  return (
    <Primitive.Group
      ref={ref}
      items={items}
      role="presentation"
      className="ui-search-menu__footer"
      data-component="search-menu-footer"
    >
      <Primitive.Collection>{children}</Primitive.Collection>
    </Primitive.Group>
  );
}

const groupsOf = ({ catalog }: SearchMenuState): readonly SearchGroup[] =>
  catalog.type === 'grouped' ? catalog.groups : [];

function useFilteredItems<Item>(part: string, menu: SearchMenuState, group: SearchGroup<Item>) {
  const filtered = useFilteredGroups();
  if (!groupsOf(menu).includes(group)) throw new Error(`SearchMenu.${part} group must come from Root groups`);
  return (filtered.find(({ id }) => id === group.id)?.items ?? []) as readonly Item[];
}
