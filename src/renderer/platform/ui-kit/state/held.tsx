import type { MouseEvent, MouseEventHandler, ReactElement } from 'react';
import { Tooltip } from '../floating/Tooltip.tsx';

/** A control that can't be used just now can be reached, so that it can say why. */
export interface HeldProps {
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

/** The same for a button, which then does something else. */
export const heldButton = ({ heldReason, onHeldClick }: HeldButtonProps) =>
  heldReason && {
    ...heldMarks(heldReason),
    onClick(click: PrimitiveClick) {
      click.preventDefault();
      click.preventBaseUIHandler();
      onHeldClick?.(click);
    },
  };

export const withHeldReason = (control: ReactElement, heldReason: string | undefined) =>
  heldReason ? <Tooltip content={heldReason}>{control}</Tooltip> : control;
