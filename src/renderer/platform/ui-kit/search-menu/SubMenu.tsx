import { Menu as Primitive } from '@base-ui/react/menu';
import { type ReactNode, useContext, useId, useState } from 'react';
import { type OpenStateProps, useOpenState } from '../floating/useOpenState.ts';
import { MenuContext, PopupPropsContext } from '../menu/menuContext.ts';
import { Menu } from '../menu/Menu.tsx';
import { SubmenuContext } from '../menu/submenuContext.ts';
import { useSubmenuNotice } from '../menu/rowPreview.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import { SearchSubmenuContext, SubmenuPopupContext, type SubmenuContentType } from './submenuContext.ts';

type OpenDetails = Primitive.Root.ChangeEventDetails;

export interface SearchSubMenuProps extends OpenStateProps<OpenDetails> {
  /** A plain menu, or another search menu. */
  contentType?: SubmenuContentType;
  children: ReactNode;
}

/** Belongs to a row of a search menu, or to one of a plain menu. */
export function SubMenu(props: SearchSubMenuProps) {
  const isInSearchMenu = useContext(SearchMenuContext) !== null;
  return isInSearchMenu ? <SubMenuOfRow {...props} /> : <SubMenuOfMenu {...props} />;
}

const SubMenuOfMenu = ({ contentType = 'menu', children, ...open }: SearchSubMenuProps) => (
  <Menu.SubMenu {...open}>
    <SubmenuContext.Consumer>
      {(submenu) => (
        <SubmenuPopupContext value={submenu && { ...submenu, contentType }}>{children}</SubmenuPopupContext>
      )}
    </SubmenuContext.Consumer>
  </Menu.SubMenu>
);

function SubMenuOfRow({
  contentType = 'menu',
  children,
  open,
  defaultOpen,
  onOpenChange,
}: SearchSubMenuProps) {
  const menu = useRequiredContext(MenuContext, 'SearchMenu.SubMenu', 'SearchMenu');
  const search = useContext(SearchMenuContext)!;
  const [handle] = useState(() => Primitive.createHandle());
  const [isOpenedByKey, setIsOpenedByKey] = useState(false);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const { isOpen, rootProps, popupProps } = useOpenState<OpenDetails>('SearchMenu.SubMenu', {
    open,
    defaultOpen,
    onOpenChange(next, change) {
      // The submenu's own row handles a press on it.
      if (change.reason === 'outside-press' && anchor?.contains(change.event.target as Node)) change.cancel();
      else onOpenChange?.(next, change);
      if (change.isCanceled) return;
      if (next) return search.noteOpenSubmenu(handle);
      setIsOpenedByKey(false);
      // The primitive sees two separate menus, and closes only this one.
      if (change.reason === 'item-press') menu.close();
    },
  });

  useSubmenuNotice(isOpen);

  const submenu = {
    contentType,
    contentId: useId(),
    handle,
    isOpen,
    isOpenedByKey,
    openByKey() {
      setIsOpenedByKey(true);
      handle.open('');
    },
    close: () => handle.close(),
    anchor,
    setAnchor,
  };
  return (
    <SearchSubmenuContext value={submenu}>
      <SubmenuPopupContext value={submenu}>
        <PopupPropsContext value={popupProps}>
          <Primitive.Root {...rootProps} handle={handle} modal={false} loopFocus={false}>
            {children}
          </Primitive.Root>
        </PopupPropsContext>
      </SubmenuPopupContext>
    </SearchSubmenuContext>
  );
}
