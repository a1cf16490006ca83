import { Toggle } from '@base-ui/react/toggle';
import type { ComponentPropsWithRef } from 'react';
import { type HeldButtonProps, heldButton, withHeldReason } from '../state/held.tsx';
import { type IconButtonLookProps, useIconButtonLook } from './IconButton.tsx';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import './ToggleIconButton.css';

export interface ToggleIconButtonProps
  extends IconButtonLookProps,
    HeldButtonProps,
    Omit<ComponentPropsWithRef<typeof Toggle>, keyof IconButtonLookProps | 'render' | 'children'> {
  icon: IconLike;
  /** Takes the icon's place while the button is pressed. */
  pressedIcon?: IconLike;
}

export const ToggleIconButton = (props: ToggleIconButtonProps) =>
  withHeldReason(props, <BareToggle {...props} />);

function BareToggle({ icon, pressedIcon = icon, heldReason, onHeldClick, ...props }: ToggleIconButtonProps) {
  const { rootProps, iconProps } = useIconButtonLook(props);
  return (
    <Toggle
      {...rootProps}
      {...heldButton({ heldReason, onHeldClick })}
      data-component="toggle-icon-button"
      render={(root, { pressed }) => (
        <button {...root} type="button" data-pressed={undefined}>
          <span className="ui-icon-swap" aria-hidden>
            {pressedIcon === icon ? (
              <ControlIcon icon={icon} {...iconProps} />
            ) : (
              [icon, pressedIcon].map((shown, index) => (
                <span key={index} data-swap-active={pressed === (index === 1) ? '' : undefined}>
                  <ControlIcon icon={shown} {...iconProps} />
                </span>
              ))
            )}
          </span>
        </button>
      )}
    />
  );
}
