import { Menu as Primitive } from '@base-ui/react/menu';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Icon } from '../icon/Icon.tsx';
import { useRequiredContext } from '../state/requiredContext.ts';
import { handleMenuKey } from './keyboard.ts';
import { PopupPropsContext } from './menuContext.ts';
import { text } from './messages.ts';
import { PopupRows, type PopupRowsProps } from './PopupRows.tsx';
import { MenuItem } from './rows.tsx';
import { SubmenuContext } from './submenuContext.ts';

interface SheetProps extends Omit<PopupRowsProps, 'maxHeight'> {
  host: HTMLElement;
}

export function Sheet({ host, children, ...rows }: SheetProps) {
  const say = useTranslate();
  const popupProps = useRequiredContext(PopupPropsContext, 'Menu.SubMenuContent', 'Menu.SubMenu');
  const { close } = useRequiredContext(SubmenuContext, 'Menu.SubMenuContent', 'Menu.SubMenu');
  return (
    <Primitive.Portal container={host}>
      <Primitive.Positioner style={{ position: 'static', transform: 'none' }}>
        <Primitive.Popup
          {...popupProps}
          finalFocus={undefined}
          aria-label={rows['aria-label']}
          data-component="menu-popup"
          data-menu-popup=""
          data-submenu=""
          onKeyDown={handleMenuKey}
        >
          <PopupRows {...rows} maxHeight="var(--menu-room)">
            <MenuItem
              leading={<Icon name="chevron-left" />}
              onSelect={(event) => {
                event.preventDefault();
                close();
              }}
            >
              {rows['aria-label'] ?? say(text.back)}
            </MenuItem>
            {children}
          </PopupRows>
        </Primitive.Popup>
      </Primitive.Positioner>
    </Primitive.Portal>
  );
}
