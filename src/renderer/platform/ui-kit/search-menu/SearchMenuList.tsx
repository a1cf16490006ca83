import { Combobox as Primitive } from '@base-ui/react/combobox';
import { type ReactNode, useContext } from 'react';
import { directionalArrowStep } from '../../input/readingDirection.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import { ScrollArea } from '../scroll-area/ScrollArea.tsx';
import { type PrimitiveKeyDown, take } from './inputKeys.ts';
import { ListRows } from './listRows.tsx';
import { BusyContext, SearchMenuContext, type SearchMenuState } from './searchMenuContext.ts';
import { useVisibleSet, VisibleSet } from './visibleSet.ts';

type DrawRow = (item: never) => ReactNode;

export interface SearchMenuListProps {
  /** Rows, or a function that draws the row of an item. */
  children: ReactNode | DrawRow;
  /** Stands below the rows and doesn't scroll with them. */
  footer?: ReactNode;
  'aria-label'?: string;
}

export function SearchMenuList({ children, footer, 'aria-label': label }: SearchMenuListProps) {
  const menu = useRequiredContext(SearchMenuContext, 'SearchMenu.List', 'SearchMenu.Root');
  const isBusy = useContext(BusyContext);
  const visible = useVisibleSet();
  if (menu.virtualization && typeof children !== 'function') {
    throw new Error('SearchMenu virtualization requires function children in SearchMenu.List');
  }
  return (
    <Primitive.List
      ref={menu.listRef}
      aria-label={label}
      aria-busy={isBusy || undefined}
      data-component="search-menu-list"
      className="ui-search-menu__list"
      onKeyDown={(event) => handleListKey(event, menu)}
    >
      <ScrollArea className="ui-menu__rows" maxHeight="var(--search-menu-rows-height)">
        <div data-component="search-menu-scroll-content">
          {typeof children === 'function' ? (
            <ListRows draw={children} footer={footer} />
          ) : (
            <VisibleSet value={visible}>{children}</VisibleSet>
          )}
        </div>
      </ScrollArea>
      <VisibleSet value={visible}>{footer}</VisibleSet>
    </Primitive.List>
  );
}

/** The list has the focus itself while the menu has no field. */
function handleListKey(event: PrimitiveKeyDown<HTMLElement>, menu: SearchMenuState): void {
  const { key, target, currentTarget: list } = event;
  // Elements inside the list, and submenus that its rows have opened, use the keys themselves.
  if (target !== list) return event.preventBaseUIHandler();
  menu.noteListKeyDown(event.nativeEvent);
  if (event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
  const isTaken =
    (key === 'Enter' && menu.row.openSubmenu('enter')) ||
    (key === ' ' && menu.row.toggle()) ||
    (directionalArrowStep(key) === 1 && menu.row.openSubmenu('arrow'));
  if (isTaken) take(event);
}
