import { Tooltip as Primitive } from '@base-ui/react/tooltip';
import { type ReactNode, useContext, useId, useState } from 'react';
import { isKeyHandled, noteUnusedEscape } from '../../input/unusedEscape.ts';
import { useControllableState } from '../state/useControllableState.ts';
import { InstantDismiss } from './instantDismiss.ts';
import type { PlacementOptions } from './placement.ts';
import { TooltipContext } from './tooltipContext.ts';
import { GroupDelays } from './tooltipDelays.ts';
import type { OpenStateProps } from './useOpenState.ts';
import { useSingleTimeout } from './useSingleTimeout.ts';

export interface TooltipRootProps
  extends Partial<PlacementOptions>,
    OpenStateProps<Primitive.Root.ChangeEventDetails> {
  openDelay?: number;
  closeDelay?: number;
  disabled?: boolean;
  onOpenChangeComplete?: (isOpen: boolean) => void;
  children: ReactNode;
}

export function TooltipRoot({
  placement = 'top',
  offset = 8,
  sameAxisOnly = false,
  openDelay: ownOpenDelay = 300,
  closeDelay: ownCloseDelay = 100,
  disabled = false,
  open,
  defaultOpen = false,
  onOpenChange,
  onOpenChangeComplete,
  children,
}: TooltipRootProps) {
  const isDismissed = useContext(InstantDismiss);
  const group = useContext(GroupDelays);
  const openDelay = group?.openDelay ?? ownOpenDelay;
  const closeDelay = group?.closeDelay ?? ownCloseDelay;
  const [isOpen, setIsOpen] = useControllableState(open, defaultOpen, undefined, 'Tooltip.Root');
  const [isPopupNeeded, setIsPopupNeeded] = useState(isOpen);
  if (isOpen && !isPopupNeeded) setIsPopupNeeded(true);
  if (isOpen && isDismissed && open === undefined) setIsOpen(false);

  const [handle] = useState(() => Primitive.createHandle());
  const opening = useSingleTimeout();
  const state = {
    placement,
    offset,
    sameAxisOnly,
    handle,
    descriptionId: useId(),
    isOpen: isOpen && !isDismissed,
    isDisabled: disabled || isDismissed,
    openDelay,
    closeDelay,
    isPopupNeeded,
    needPopup: () => setIsPopupNeeded(true),
    openLater: (triggerId: string) => opening.schedule(() => handle.open(triggerId), openDelay),
    cancelOpening: opening.cancel,
    onOpenChange(next: boolean, change: Primitive.Root.ChangeEventDetails) {
      onOpenChange?.(next, change);
      if (change.isCanceled) return;
      // The focus may have come while the tooltip was open, and would open it again.
      if (!next) opening.cancel();
      // Nobody asked for the tooltip, so the key is still meant for what lies below.
      if (change.reason === 'escape-key') {
        if (!isKeyHandled(change.event)) noteUnusedEscape(change.event);
        change.allowPropagation();
      }
      setIsOpen(next);
    },
    onOpenChangeComplete,
  };
  return <TooltipContext value={state}>{children}</TooltipContext>;
}
