import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import type { ElementProps } from '../text/KitText.tsx';
import './activity.css';

export interface KitWorkingBadgeProps extends Omit<ElementProps<'span'>, 'children'> {
  size?: 'sm' | 'md';
}

/** Shows that something is going on, where there is only room for a mark. */
export const KitWorkingBadge = ({ size = 'md', className, style, ...attributes }: KitWorkingBadgeProps) => (
  <span
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-working-badge', className, style })}
    data-size={size}
  >
    <i />
    <i />
    <i />
  </span>
);
