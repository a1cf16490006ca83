import { IconButton, type IconButtonProps } from '../../ui-kit/buttons/IconButton.tsx';
import './KitRoundIconButton.css';

export interface KitRoundIconButtonProps extends Omit<IconButtonProps, 'size' | 'rounded'> {
  size?: 'default' | 'compact';
}

/** Floats over what it moves or closes. */
export const KitRoundIconButton = ({ size = 'default', ...props }: KitRoundIconButtonProps) => (
  <IconButton
    variant="elevated"
    iconSize="lg"
    {...props}
    rounded
    size={size === 'compact' ? 'md' : 'lg'}
    data-circle={size}
  />
);
