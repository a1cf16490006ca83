import type { ReactNode } from 'react';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './payments.css';

export interface PickerRowProps {
  label: string;
  /** The rows of a menu. Without them there is nothing to choose. */
  menu?: ReactNode;
  disabled?: boolean;
  children: ReactNode;
}

/** A choice that was made, and the menu to change it. */
export function PickerRow({ label, menu, disabled = false, children }: PickerRowProps) {
  const face = (
    <>
      <KitText color="secondary">{label}</KitText>
      <span className="tamb-picker-row__value">{children}</span>
    </>
  );
  if (!menu) return <div className="tamb-picker-row">{face}</div>;
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <button type="button" className="tamb-picker-row" disabled={disabled}>
          {face}
          <Icon name="chevron-up-down" size="sm" color="tertiary" aria-hidden />
        </button>
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" aria-label={label}>
        {menu}
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
