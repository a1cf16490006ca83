import { mergeProps } from '@base-ui/react/merge-props';
import { useRender } from '@base-ui/react/use-render';
import {
  type ComponentPropsWithRef,
  type KeyboardEvent,
  type ReactElement,
  type SyntheticEvent,
  useContext,
} from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import { RowHighlight } from './rowHighlight.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import { useFocusReturn } from './useFocusReturn.ts';

export interface ItemActionProps extends ComponentPropsWithRef<'button'> {
  render?: ReactElement;
}

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

/** Something else that can be done with a row. Tab reaches it from the field while the row is highlighted. */
export function ItemAction({ render, ref, ...props }: ItemActionProps) {
  const { focusInput } = useRequiredContext(SearchMenuContext, 'SearchMenu.ItemAction', 'SearchMenu.Root');
  const isHighlighted = useContext(RowHighlight);
  const action = {
    'data-component': 'search-menu-item-action',
    tabIndex: isHighlighted ? 0 : -1,
    ...useFocusReturn(focusInput),
    onPointerDown: keepFromRow,
    onPointerUp: keepFromRow,
    onMouseUp: keepFromRow,
    onClick: keepFromRow,
    onMouseDown(event: SyntheticEvent) {
      event.stopPropagation();
      event.preventDefault();
    },
    onKeyDown({ key }: KeyboardEvent) {
      if (key === 'ArrowDown' || key === 'ArrowUp') focusInput();
    },
  };
  return useRender({
    render: render ?? <button type="button" />,
    ref,
    props: mergeProps<'button'>(action, props),
  });
}
