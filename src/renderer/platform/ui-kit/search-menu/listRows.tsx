import { Combobox as Primitive } from '@base-ui/react/combobox';
import { isValidElement, type ReactNode } from 'react';
import { isShown } from '../menu/RowLayout.tsx';
import { MenuDivider, SectionHeader } from '../menu/sections.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import type { SearchGroup } from './catalog.ts';
import { SearchMenuContext, type Virtualization } from './searchMenuContext.ts';
import { SearchMenuFooter, SearchMenuSection } from './sections.tsx';
import { type VirtualRow, VirtualRows } from './VirtualRows.tsx';

interface ListRowsProps {
  /** Draws the row of an item. */
  draw: (item: never) => ReactNode;
  footer: ReactNode;
}

/** The rows of all items that fit the typed text. */
export function ListRows({ draw, footer }: ListRowsProps) {
  const { catalog, virtualization, virtualizerRef } = useRequiredContext(
    SearchMenuContext,
    'SearchMenu.List',
    'SearchMenu.Root',
  );
  const entries = Primitive.useFilteredItems<unknown>();
  const footerGroup =
    isValidElement<{ group: SearchGroup }>(footer) && footer.type === SearchMenuFooter && footer.props.group;
  const drawAny = draw as (item: unknown) => ReactNode;
  if (!virtualization) {
    if (catalog.type === 'flat') return <Primitive.Collection>{drawAny}</Primitive.Collection>;
    return catalog.groups
      .filter((group) => group !== footerGroup)
      .map((group) => (
        <SearchMenuSection key={group.id} group={group}>
          {drawAny}
        </SearchMenuSection>
      ));
  }
  const rows =
    catalog.type === 'flat'
      ? entries.map((item) => ({ item, key: virtualization.getItemKey(item) }))
      : groupedRows(
          (entries as SearchGroup[]).filter(({ id }) => !footerGroup || id !== footerGroup.id),
          virtualization,
        );
  if (rows.length === 0) return null;
  return (
    <VirtualRows rows={rows} estimateSize={virtualization.estimateSize} virtualizerRef={virtualizerRef}>
      {drawAny}
    </VirtualRows>
  );
}

const titleHeightPx = 26;
const dividerHeightPx = 9;

/** The title of a group goes with its first row, and so does the line that parts it from the group above. */
export function groupedRows(
  groups: readonly SearchGroup[],
  { getItemKey }: Pick<Virtualization, 'getItemKey'>,
): VirtualRow<unknown>[] {
  return groups
    .filter(({ items }) => items.length > 0)
    .flatMap((group, place) =>
      group.items.map((item, index) => ({
        item,
        key: getItemKey(item),
        group: { key: group.id, label: group.title },
        ...(index === 0 && headerOf(group, place === 0)),
      })),
    );
}

function headerOf(group: SearchGroup, isFirst: boolean) {
  const hasTitle = isShown(group.title);
  if (!hasTitle && isFirst) return undefined;
  return {
    before: <GroupHeader group={group} isFirst={isFirst} />,
    beforeEstimateSize: (hasTitle ? titleHeightPx : 0) + (isFirst ? 0 : dividerHeightPx),
  };
}

/** A group isn't one element here, so its title can't name it and is only visual. */
const GroupHeader = ({
  group: { title, titleTrailing },
  isFirst,
}: {
  group: SearchGroup;
  isFirst: boolean;
}) => (
  <div
    role="presentation"
    data-component="search-menu-virtualized-group-header"
    aria-hidden={titleTrailing ? undefined : true}
  >
    {!isFirst && <MenuDivider scope="search-menu" hideWhenFirst={false} />}
    {isShown(title) && (
      <SectionHeader scope="search-menu" trailing={titleTrailing}>
        <span aria-hidden>{title}</span>
      </SectionHeader>
    )}
  </div>
);
