import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';

/** As wide as the dialog. Every step has one or two of these at its foot. */
export const LinkPillButton = ({
  variant = 'secondary',
  ...props
}: Omit<ButtonProps, 'size' | 'rounded' | 'fullWidth' | 'className'>) => (
  <Button {...props} variant={variant} size="lg" rounded fullWidth className="tamb-link-pill" />
);
