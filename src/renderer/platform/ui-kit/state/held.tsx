import type { MouseEvent, MouseEventHandler, ReactElement } from 'react';
import { Tooltip } from '../floating/Tooltip.tsx';

/** A control that can't be used just now can still be reached, so that it can say why. */
export interface HeldProps {
  /** Undefined while nothing holds the control. A control that may be held later gets this prop from the start. */
  heldReason?: string | undefined;
}

export interface HeldButtonProps extends HeldProps {
  /** Takes the place of `onClick` while the button is held. */
  onHeldClick?: MouseEventHandler<HTMLButtonElement> | undefined;
}

/** For the element of a held control. The sheets show it as disabled. */
export const heldMarks = (heldReason: string | undefined) =>
  heldReason && { 'aria-disabled': true, 'aria-description': heldReason, 'data-disabled': '' };

type PrimitiveClick = MouseEvent<HTMLButtonElement> & { preventBaseUIHandler(): void };

/** The same for a button, which then runs `onHeldClick`. */
export const heldButton = ({ heldReason, onHeldClick }: HeldButtonProps) =>
  heldReason && {
    ...heldMarks(heldReason),
    onClick(click: PrimitiveClick) {
      click.preventDefault();
      click.preventBaseUIHandler();
      onHeldClick?.(click);
    },
  };

/** A tooltip that appeared only with the reason would mount the control anew, and take the focus from it. */
export const withHeldReason = (props: HeldProps, control: ReactElement) =>
  'heldReason' in props ? (
    <Tooltip content={props.heldReason} disabled={!props.heldReason}>
      {control}
    </Tooltip>
  ) : (
    control
  );
