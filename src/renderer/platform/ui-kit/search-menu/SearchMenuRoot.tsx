import { Combobox as Primitive } from '@base-ui/react/combobox';
import { type ReactNode, useContext, useState } from 'react';
import { MenuContext, PopupPropsContext } from '../menu/menuContext.ts';
import { type MenuStateProps, useMenuState } from '../menu/useMenuState.ts';
import { keepActionFocused } from './keepActionFocused.ts';
import { BusyContext } from './searchMenuContext.ts';
import { SearchCore, type SearchCoreProps } from './SearchCore.tsx';
import { SearchContentContext } from './submenuContext.ts';

type OpenDetails = Primitive.Root.OpenChangeEventDetails;

export type SearchMenuRootProps<Item> = SearchCoreProps<Item> &
  MenuStateProps<OpenDetails> & {
    /** Whether the menu is at work, such as fetching rows. Absent for one that never is. */
    busy?: boolean;
    children: ReactNode;
  };

/** A menu with a field that narrows down its rows. Inside a submenu it is the content, without a popup of its own. */
export function SearchMenuRoot<Item>({ busy, ...props }: SearchMenuRootProps<Item>) {
  const isInSubmenu = useContext(SearchContentContext) !== null;
  const Root = isInSubmenu ? InlineRoot : PopupRoot;
  return (
    <BusyContext value={busy}>
      <Root {...props} />
    </BusyContext>
  );
}

/**
 * The surrounding submenu is the popup. The primitive can't do without one of its own, which lies in there as plain
 * content.
 */
function InlineRoot<Item>({ children, ...props }: SearchMenuRootProps<Item>) {
  const { isOpen, close, leaveByTab } = useContext(SearchContentContext)!;
  const closeMenu = useContext(MenuContext)?.close;
  const [host, setHost] = useState<HTMLElement | null>(null);
  const follow = (next: boolean, { reason }: OpenDetails) => {
    if (!next && reason === 'item-press') closeMenu?.();
    if (!next && reason === 'escape-key') close();
  };
  return (
    <div ref={setHost} className="ui-search-menu">
      <SearchCore {...props} open={isOpen} onOpenChange={follow} leaveByTab={leaveByTab}>
        <Primitive.Portal container={host}>
          <Primitive.Positioner anchor={host} style={{ position: 'static', transform: 'none', opacity: 1 }}>
            <Primitive.Popup role="presentation" onFocus={keepActionFocused}>
              {children}
            </Primitive.Popup>
          </Primitive.Positioner>
        </Primitive.Portal>
      </SearchCore>
    </div>
  );
}

function PopupRoot<Item>({
  open,
  defaultOpen,
  onOpenChange,
  closeOnSelect,
  returnFocusOnSelect,
  ...props
}: SearchMenuRootProps<Item>) {
  const { menu, popupProps, rootProps } = useMenuState<OpenDetails>('SearchMenu.Root', {
    open,
    defaultOpen,
    onOpenChange,
    closeOnSelect,
    returnFocusOnSelect,
  });
  return (
    <MenuContext value={menu}>
      <PopupPropsContext value={popupProps}>
        <SearchCore {...props} {...rootProps} />
      </PopupPropsContext>
    </MenuContext>
  );
}
