import type { Tooltip } from '@base-ui/react/tooltip';
import { createContext } from 'react';
import type { PlacementOptions } from './placement.ts';

export interface TooltipState extends PlacementOptions {
  handle: Tooltip.Handle<unknown>;
  /** Joins the trigger to the text that describes it. */
  descriptionId: string;
  isOpen: boolean;
  isDisabled: boolean;
  openDelay: number;
  closeDelay: number;
  /** Pages hold hundreds of tooltips, so each builds its popup only when the pointer or the focus first comes. */
  isPopupNeeded: boolean;
  needPopup(): void;
  openLater(triggerId: string): void;
  cancelOpening(): void;
  onOpenChange(isOpen: boolean, change: Tooltip.Root.ChangeEventDetails): void;
  onOpenChangeComplete: ((isOpen: boolean) => void) | undefined;
}

export const TooltipContext = createContext<TooltipState | null>(null);
