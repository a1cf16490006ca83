import { useContext } from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import type { MenuPopupLook } from './MenuPopup.tsx';
import { type PopupRowsProps, RowsPopup } from './PopupRows.tsx';
import { Sheet } from './Sheet.tsx';
import { SheetHostContext } from './sheetHost.ts';
import { SubmenuContext } from './submenuContext.ts';

export interface SubMenuContentProps
  extends Pick<MenuPopupLook, 'minWidth' | 'maxWidth' | 'surfaceStyle'>,
    Omit<PopupRowsProps, 'isFilterable'> {}

export function SubMenuContent(props: SubMenuContentProps) {
  const { isFilterable } = useRequiredContext(SubmenuContext, 'Menu.SubMenuContent', 'Menu.SubMenu');
  const sheetHost = useContext(SheetHostContext);
  if (sheetHost) {
    const { children, header, 'aria-label': label } = props;
    return (
      <Sheet {...{ header, isFilterable }} aria-label={label} host={sheetHost}>
        {children}
      </Sheet>
    );
  }
  return (
    <RowsPopup
      {...props}
      isSubmenu
      isFilterable={isFilterable}
      placement="inline-end-start"
      offset={-4}
      // Makes up for the menu's padding, so that its first row stands beside the one that opened it.
      alignOffset={-4}
    />
  );
}
