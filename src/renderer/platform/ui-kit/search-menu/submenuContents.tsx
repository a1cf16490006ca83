import { type KeyboardEvent, type ReactNode, useContext, useEffect, useRef } from 'react';
import { directionalArrowStep } from '../../input/readingDirection.ts';
import { MenuPopup, type MenuPopupLook } from '../menu/MenuPopup.tsx';
import { type PopupRowsProps, RowsPopup } from '../menu/PopupRows.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { MenuContext } from '../menu/menuContext.ts';
import { RowPosition } from './rowPosition.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import {
  SearchContentContext,
  SearchSubmenuContext,
  type SubmenuContentType,
  SubmenuPopupContext,
} from './submenuContext.ts';
import { VisibleSet } from './visibleSet.ts';

type SurfaceProps = Pick<MenuPopupLook, 'aria-label' | 'minWidth' | 'maxWidth' | 'surfaceStyle'>;

/** The rows of a plain menu. */
export function SubMenuContent({ children, ...props }: SurfaceProps & Omit<PopupRowsProps, 'isFilterable'>) {
  const { submenu, isOpenedByKey, popup, leaveByTab } = useSubmenuContent(
    'SearchMenu.SubMenuContent',
    'menu',
  );
  const content = useRef<HTMLDivElement>(null);
  const { isOpen } = submenu;
  useEffect(() => {
    if (!isOpen || !isOpenedByKey) return;
    const frame = requestAnimationFrame(() =>
      content.current?.querySelector<HTMLElement>('[role^="menuitem"]')?.focus(),
    );
    return () => cancelAnimationFrame(frame);
  }, [isOpen, isOpenedByKey]);
  return (
    <RowsPopup
      {...props}
      {...popup}
      onKeyDown={(event) => {
        popup.onKeyDown(event);
        if (event.key === 'Tab') leaveByTab();
      }}
    >
      <div ref={content} role="presentation">
        <OutsideList>{children}</OutsideList>
      </div>
    </RowsPopup>
  );
}

/** Holds a `SearchMenu.Root`, which needs no popup of its own. */
export function SubMenuSearchContent({ children, ...props }: SurfaceProps & { children: ReactNode }) {
  const { submenu, popup, leaveByTab } = useSubmenuContent('SearchMenu.SubMenuSearchContent', 'search');
  return (
    <MenuPopup {...props} {...popup} popupRole="presentation" data-component="search-menu-popup">
      <SearchContentContext value={{ isOpen: submenu.isOpen, close: submenu.close, leaveByTab }}>
        <OutsideList>{children}</OutsideList>
      </SearchContentContext>
    </MenuPopup>
  );
}

/** The list's contexts describe its own rows, not those of a submenu. */
const OutsideList = ({ children }: { children: ReactNode }) => (
  <VisibleSet value={null}>
    <RowPosition value={null}>{children}</RowPosition>
  </VisibleSet>
);

function useSubmenuContent(part: string, contentType: SubmenuContentType) {
  const submenu = useRequiredContext(SubmenuPopupContext, part, 'SearchMenu.SubMenu');
  const menu = useRequiredContext(MenuContext, part, 'SearchMenu.SubMenu');
  // Absent in a plain menu, which does by itself what its submenus need.
  const parent = useContext(SearchMenuContext);
  const row = useContext(SearchSubmenuContext);
  if (submenu.contentType !== contentType) {
    throw new Error(`${part} requires SearchMenu.SubMenu contentType="${contentType}"`);
  }
  return {
    submenu,
    isOpenedByKey: row?.isOpenedByKey ?? false,
    leaveByTab: () => (parent ? parent.dismissFromTab() : menu.close()),
    popup: {
      isSubmenu: true,
      leavesFocus: true,
      placement: 'inline-end-start',
      offset: -4,
      alignOffset: -4,
      pointAnchor: row?.anchor ?? undefined,
      popupId: row?.contentId,
      finalFocus: parent?.inputRef,
      onKeyDown(event: KeyboardEvent) {
        if (directionalArrowStep(event.key) !== -1 || event.defaultPrevented) return;
        event.preventDefault();
        event.stopPropagation();
        submenu.close();
      },
    },
  } as const;
}
