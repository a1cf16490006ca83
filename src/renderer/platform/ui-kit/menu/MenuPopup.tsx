import { Menu as Primitive } from '@base-ui/react/menu';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import { readingDirection } from '../../input/readingDirection.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import '../floating/floatingSurface.css';
import { PopupPortal } from '../floating/PopupPortal.tsx';
import { type PlacementOptions, placePopup } from '../floating/placement.ts';
import { useControlDefaults } from '../state/controlDefaults.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { handleMenuKey } from './keyboard.ts';
import './Menu.css';
import { Backdrop, type BackdropProps } from './MenuBackdrop.tsx';
import { MenuContext, PopupPropsContext } from './menuContext.ts';
import { RowPreviewLayer } from './rowPreview.tsx';
import { needsSheets, SheetHostContext } from './sheetHost.ts';
import { useFocusOutCloser } from './useFocusOutCloser.ts';

export interface MenuPopupLook extends BackdropProps {
  'aria-label'?: string | undefined;
  minWidth?: number | string;
  maxWidth?: number | string;
  surfaceStyle?: RootStyle;
  popupId?: string;
  popupRole?: string;
  'data-component'?: string;
}

export interface MenuPopupProps extends MenuPopupLook, PlacementOptions {
  alignOffset?: number;
  /** Replaces the trigger as the popup's anchor. */
  pointAnchor?: Primitive.Positioner.Props['anchor'];
  isSubmenu?: boolean;
  /** The focus stays where it is when the popup opens. */
  leavesFocus?: boolean;
  finalFocus?: Primitive.Popup.Props['finalFocus'];
  onKeyDown?: (event: KeyboardEvent) => void;
  children: ReactNode;
}

/** The popup of a menu, a submenu or a context menu. */
export function MenuPopup({
  placement,
  offset,
  sameAxisOnly,
  alignOffset = 0,
  pointAnchor,
  isSubmenu = false,
  leavesFocus = false,
  finalFocus,
  onKeyDown,
  backdropPassthroughTargetFilter,
  onBackdropDismiss,
  'aria-label': label,
  minWidth,
  maxWidth,
  surfaceStyle,
  popupId,
  popupRole,
  'data-component': component = 'menu-popup',
  children,
}: MenuPopupProps) {
  const menu = useRequiredContext(MenuContext, 'Menu.Content', 'Menu');
  const popupProps = useRequiredContext(PopupPropsContext, 'Menu.Content', 'Menu');
  const defaults = useControlDefaults();
  const ownFinalFocus = isSubmenu ? undefined : popupProps.finalFocus;
  const closeOnFocusOut = useFocusOutCloser(menu.close);
  const [sheetHost, setSheetHost] = useState<HTMLElement | null>(null);
  return (
    <PopupPortal as={Primitive.Portal} layer="popover">
      {(layer) => (
        <>
          {!isSubmenu && <Backdrop {...{ layer, backdropPassthroughTargetFilter, onBackdropDismiss }} />}
          <Primitive.Positioner
            {...placePopup({ placement, offset, sameAxisOnly })}
            alignOffset={alignOffset}
            anchor={pointAnchor ?? (isSubmenu ? undefined : menu.anchor)}
            style={layer.style}
            data-component="menu-positioner"
          >
            <Primitive.Popup
              {...popupProps}
              {...composeStyle({
                rootClass: 'ui-floating ui-menu',
                styles: [{ minWidth, maxWidth }, surfaceStyle],
              })}
              {...(popupId && { id: popupId })}
              {...(popupRole && { role: popupRole })}
              aria-label={label}
              // The primitive has this for its own submenus, and leaves it out of its types.
              {...(leavesFocus && ({ initialFocus: false } as object))}
              finalFocus={menu.keepsFocus ? false : (finalFocus ?? ownFinalFocus)}
              data-component={component}
              data-menu-popup=""
              data-size={defaults?.menuSize}
              dir={isSubmenu ? readingDirection() : undefined}
              data-submenu={isSubmenu ? '' : undefined}
              onKeyDown={(event) => {
                onKeyDown?.(event);
                handleMenuKey(event);
              }}
              onBlur={isSubmenu ? undefined : closeOnFocusOut}
            >
              <RowPreviewLayer>
                <SheetHostContext value={sheetHost}>{children}</SheetHostContext>
              </RowPreviewLayer>
              {needsSheets() && <div ref={setSheetHost} className="ui-menu__sheets" />}
            </Primitive.Popup>
          </Primitive.Positioner>
        </>
      )}
    </PopupPortal>
  );
}
