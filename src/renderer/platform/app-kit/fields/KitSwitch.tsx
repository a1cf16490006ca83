import { Switch, type SwitchProps } from '../../ui-kit/choices/Switch.tsx';

export interface KitSwitchProps extends Pick<SwitchProps, 'id' | 'size' | 'heldReason'> {
  isChecked: boolean;
  isDisabled?: boolean;
  label?: string;
  /** The id of the element that names the switch, in place of a label of its own. */
  labelledBy?: string;
  onToggle: (isChecked: boolean) => void;
}

export const KitSwitch = ({
  isChecked,
  isDisabled,
  label,
  labelledBy,
  onToggle,
  ...props
}: KitSwitchProps) => (
  <Switch
    {...props}
    checked={isChecked}
    disabled={isDisabled}
    aria-label={label}
    aria-labelledby={labelledBy}
    onCheckedChange={onToggle}
  />
);
