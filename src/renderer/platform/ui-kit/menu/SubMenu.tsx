import { Menu as Primitive } from '@base-ui/react/menu';
import { type ReactNode, useState } from 'react';
import { useOpenState } from '../floating/useOpenState.ts';
import { PopupPropsContext } from './menuContext.ts';
import { useSubmenuNotice } from './rowPreview.tsx';
import { SubmenuContext } from './submenuContext.ts';

export interface SubMenuProps extends Omit<Primitive.SubmenuRoot.Props, 'actionsRef' | 'loopFocus'> {
  children: ReactNode;
  /** Has a `Menu.FilterInput`, which narrows down the rows. */
  filterable?: boolean;
}

export function SubMenu({ open, defaultOpen, onOpenChange, filterable = false, ...props }: SubMenuProps) {
  const [isOpenedByHover, setIsOpenedByHover] = useState(false);
  const { isOpen, rootProps, popupProps } = useOpenState<Primitive.SubmenuRoot.ChangeEventDetails>(
    'Menu.SubMenu',
    {
      open,
      defaultOpen,
      onOpenChange(next, change) {
        onOpenChange?.(next, change);
        if (next && !change.isCanceled) setIsOpenedByHover(change.reason === 'trigger-hover');
      },
    },
  );

  useSubmenuNotice(isOpen);

  const close = () => rootProps.actionsRef.current?.close();
  const root = <Primitive.SubmenuRoot {...props} {...rootProps} loopFocus={false} />;
  return (
    <SubmenuContext value={{ isOpen, isOpenedByHover, isFilterable: filterable, close }}>
      <PopupPropsContext value={popupProps}>
        {filterable ? <Primitive.FilterProvider autoHighlight>{root}</Primitive.FilterProvider> : root}
      </PopupPropsContext>
    </SubmenuContext>
  );
}
