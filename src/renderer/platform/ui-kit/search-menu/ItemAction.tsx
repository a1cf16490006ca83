import { useRender } from '@base-ui/react/use-render';
import {
  type ComponentPropsWithRef,
  type KeyboardEvent,
  type ReactElement,
  type SyntheticEvent,
  useContext,
  useEffect,
  useRef,
} from 'react';
import { useRequiredContext } from '../requiredContext.ts';
import { RowHighlight } from './rowHighlight.ts';
import { SearchMenuContext } from './searchMenuContext.ts';

export interface ItemActionProps extends ComponentPropsWithRef<'button'> {
  render?: ReactElement;
}

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

/** Something else that can be done with a row. Tab reaches it from the field while the row is highlighted. */
export function ItemAction({ render, ref, ...props }: ItemActionProps) {
  const { focusInput } = useRequiredContext(SearchMenuContext, 'SearchMenu.ItemAction', 'SearchMenu.Root');
  const isHighlighted = useContext(RowHighlight);
  const action = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const element = action.current;
    return () => {
      if (element === document.activeElement) focusInput();
    };
  }, [focusInput]);
  return useRender({
    render: render ?? <button type="button" />,
    ref: ref ? [action, ref] : action,
    props: {
      'data-component': 'search-menu-item-action',
      tabIndex: isHighlighted ? 0 : -1,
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
      ...props,
    },
  });
}
