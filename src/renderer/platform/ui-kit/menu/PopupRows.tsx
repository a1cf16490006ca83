import { Menu as Primitive } from '@base-ui/react/menu';
import type { ReactNode } from 'react';
import { ScrollArea } from '../scroll-area/ScrollArea.tsx';
import { MenuPopup, type MenuPopupProps } from './MenuPopup.tsx';

export interface PopupRowsProps {
  children: ReactNode;
  /** Stands above the rows and doesn't scroll with them. */
  header?: ReactNode;
  maxHeight?: number | string;
  'aria-label'?: string | undefined;
  /** A field in the header narrows down the rows. */
  isFilterable?: boolean;
}

export const PopupRows = ({
  children,
  header,
  maxHeight = 'var(--available-height)',
  'aria-label': label,
  isFilterable = false,
}: PopupRowsProps) => (
  <>
    {header && <div className="ui-menu__header">{header}</div>}
    <ScrollArea className="ui-menu__rows" maxHeight={maxHeight}>
      {isFilterable ? <Primitive.List aria-label={label}>{children}</Primitive.List> : children}
    </ScrollArea>
  </>
);

/** A popup that holds rows and nothing else. */
export const RowsPopup = ({
  children,
  header,
  maxHeight,
  isFilterable,
  ...popup
}: PopupRowsProps & MenuPopupProps) => (
  <MenuPopup {...popup}>
    <PopupRows {...{ header, maxHeight, isFilterable }} aria-label={popup['aria-label']}>
      {children}
    </PopupRows>
  </MenuPopup>
);
