import type { ComponentPropsWithRef } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitDivider.css';

export interface KitDividerProps extends Omit<ComponentPropsWithRef<'div'>, 'children'> {
  orientation?: 'horizontal' | 'vertical';
  tone?: 'secondary' | 'quaternary';
}

export const KitDivider = ({
  orientation = 'horizontal',
  tone = 'secondary',
  className,
  style,
  ...attributes
}: KitDividerProps) => (
  <div
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-divider', className, style })}
    role="separator"
    aria-orientation={orientation}
    data-tone={tone}
  />
);
