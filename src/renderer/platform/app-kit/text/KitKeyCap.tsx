import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import './KitKeyCap.css';
import { type ElementProps, KitText } from './KitText.tsx';

export interface KitKeyCapProps extends ElementProps<'span'> {
  size?: 'sm' | 'md' | 'lg';
  isSelected?: boolean;
}

/** A key, or the letter that picks an option. */
export const KitKeyCap = ({
  size = 'sm',
  isSelected = false,
  className,
  style,
  ...attributes
}: KitKeyCapProps) => (
  <KitText
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-kit-key-cap', className, style })}
    level={size === 'lg' ? 'label' : 'caption'}
    weight={size === 'lg' ? 'medium' : 'regular'}
    data-size={size}
    data-selected={isSelected || undefined}
  />
);
