import { Combobox as Primitive } from '@base-ui/react/combobox';
import type { ReactElement, Ref } from 'react';
import { CheckboxVisual } from '../choices/Checkbox.tsx';
import { Icon } from '../icon/Icon.tsx';

export interface ItemIndicatorProps {
  variant?: 'check' | 'checkbox' | ReactElement;
  /** Left out where the menu itself knows what is chosen. */
  selected?: boolean;
  ref?: Ref<HTMLSpanElement>;
}

/** Marks the rows that are chosen. */
export function ItemIndicator({ variant = 'check', selected, ref }: ItemIndicatorProps) {
  const marks = { 'data-component': 'search-menu-item-indicator', 'data-variant': variant };
  if (variant === 'checkbox') {
    return (
      <Primitive.ItemIndicator
        keepMounted
        ref={ref}
        render={(root, state) => (
          <span {...root}>
            <CheckboxVisual size="sm" checked={state.selected} />
          </span>
        )}
      />
    );
  }
  if (variant !== 'check') return variant;
  const check = <Icon name="check" {...marks} aria-hidden />;
  if (selected !== undefined) return selected && check;
  return <Primitive.ItemIndicator ref={ref}>{check}</Primitive.ItemIndicator>;
}
