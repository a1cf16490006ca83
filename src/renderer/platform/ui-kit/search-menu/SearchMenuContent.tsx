import { Combobox as Primitive } from '@base-ui/react/combobox';
import type { ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import '../floating/floatingSurface.css';
import { PopupPortal } from '../floating/PopupPortal.tsx';
import { type Placement, placePopup } from '../floating/placement.ts';
import '../menu/Menu.css';
import { Backdrop } from '../menu/MenuBackdrop.tsx';
import { MenuContext, PopupPropsContext } from '../menu/menuContext.ts';
import { RowPreviewLayer } from '../menu/rowPreview.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { keepActionFocused } from './keepActionFocused.ts';
import { text } from './messages.ts';
import './SearchMenu.css';

export interface SearchMenuContentProps {
  children: ReactNode;
  'aria-label'?: string;
  placement?: Placement;
  offset?: number;
  minWidth?: number | string;
  maxWidth?: number | string;
  surfaceStyle?: RootStyle;
}

/** The popup of a search menu. */
export function SearchMenuContent({
  children,
  'aria-label': label,
  placement = 'bottom-start',
  offset = 4,
  minWidth,
  maxWidth,
  surfaceStyle,
}: SearchMenuContentProps) {
  const say = useTranslate();
  const menu = useRequiredContext(MenuContext, 'SearchMenu.Content', 'SearchMenu.Root');
  const popupProps = useRequiredContext(PopupPropsContext, 'SearchMenu.Content', 'SearchMenu.Root');
  return (
    <PopupPortal as={Primitive.Portal} layer="popover">
      {(layer) => (
        <>
          <Backdrop layer={layer} />
          <Primitive.Positioner {...placePopup({ placement, offset })} style={layer.style}>
            <Primitive.Popup
              {...popupProps}
              {...composeStyle({
                rootClass: 'ui-floating ui-menu ui-search-menu',
                styles: [{ minWidth, maxWidth }, surfaceStyle],
              })}
              aria-label={label ?? say(text.searchItems)}
              finalFocus={menu.keepsFocus ? false : popupProps.finalFocus}
              data-component="search-menu-popup"
              data-menu-popup=""
              onFocus={keepActionFocused}
            >
              <RowPreviewLayer>{children}</RowPreviewLayer>
            </Primitive.Popup>
          </Primitive.Positioner>
        </>
      )}
    </PopupPortal>
  );
}
