import { Menu as Primitive } from '@base-ui/react/menu';
import { MenuContext, PopupPropsContext } from './menuContext.ts';
import { type MenuStateProps, useMenuState } from './useMenuState.ts';

export interface MenuRootProps
  extends MenuStateProps<Primitive.Root.ChangeEventDetails>,
    Omit<
      Primitive.Root.Props,
      'open' | 'defaultOpen' | 'onOpenChange' | 'actionsRef' | 'modal' | 'loopFocus'
    > {}

export function MenuRoot({
  closeOnSelect,
  returnFocusOnSelect,
  open,
  defaultOpen,
  onOpenChange,
  ...props
}: MenuRootProps) {
  const { menu, popupProps, rootProps } = useMenuState('Menu.Root', {
    closeOnSelect,
    returnFocusOnSelect,
    open,
    defaultOpen,
    onOpenChange,
  });
  return (
    <MenuContext value={menu}>
      <PopupPropsContext value={popupProps}>
        {/* The menu's own backdrop keeps presses from the page, so the page need not be locked. */}
        <Primitive.Root {...props} {...rootProps} modal={false} loopFocus={false} />
      </PopupPropsContext>
    </MenuContext>
  );
}
