import type { Placement } from '../floating/placement.ts';
import type { MenuPopupLook, MenuPopupProps } from './MenuPopup.tsx';
import { type PopupRowsProps, RowsPopup } from './PopupRows.tsx';

export interface MenuContentProps
  extends MenuPopupLook,
    Pick<MenuPopupProps, 'finalFocus'>,
    Omit<PopupRowsProps, 'isFilterable'> {
  placement?: Placement;
  offset?: number;
}

export const MenuContent = ({ placement = 'bottom-start', offset = 4, ...props }: MenuContentProps) => (
  <RowsPopup {...props} placement={placement} offset={offset} />
);
