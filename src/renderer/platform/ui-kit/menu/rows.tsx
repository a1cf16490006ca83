import { Menu as Primitive } from '@base-ui/react/menu';
import type { AnchorHTMLAttributes } from 'react';
import { RowLayout } from './RowLayout.tsx';
import { type PrimitiveClick, type SelectionEvent, selectWith } from './selection.ts';
import { type RowProps, useRow } from './useRow.tsx';

export interface MenuItemProps extends RowProps {
  onSelect?: (event: SelectionEvent) => void;
  /** Makes the item one choice of several. */
  radioChecked?: boolean;
  /** Why the item can't be chosen just now. It can still be reached, and says so. */
  heldReason?: string;
}

export function MenuItem({ onSelect, radioChecked, heldReason, ...props }: MenuItemProps) {
  const { menu, element, content, withTooltip } = useRow('Menu.Item', 'action', {
    ...props,
    ...(heldReason && { tooltip: heldReason, 'aria-disabled': true, 'aria-description': heldReason }),
  });
  const choice = radioChecked !== undefined && { role: 'menuitemradio', 'aria-checked': radioChecked };
  const ignore = (click: PrimitiveClick) => click.preventBaseUIHandler();
  return withTooltip(
    <Primitive.Item {...element} {...choice} onClick={heldReason ? ignore : selectWith(menu, onSelect)}>
      <RowLayout {...content} />
    </Primitive.Item>,
  );
}

export interface MenuLinkItemProps
  extends Omit<RowProps, 'disabled' | 'ref'>,
    Pick<AnchorHTMLAttributes<HTMLAnchorElement>, 'href' | 'target' | 'rel'> {
  onSelect?: (event: SelectionEvent) => void;
}

export function MenuLinkItem({ onSelect, href, target, rel, ...props }: MenuLinkItemProps) {
  const { menu, element, content, withTooltip } = useRow('Menu.LinkItem', 'action', props);
  return withTooltip(
    <Primitive.LinkItem {...element} {...{ href, target, rel }} onClick={selectWith(menu, onSelect)}>
      <RowLayout {...content} />
    </Primitive.LinkItem>,
  );
}
