import { createContext, type ReactNode, useContext } from 'react';
import { Popover, type PopoverContentProps, type PopoverRootProps } from '../../ui-kit/floating/Popover.tsx';
import { useControllableState } from '../../ui-kit/state/useControllableState.ts';

const ClosePopover = createContext<() => void>(() => {});

type OpenChange = Parameters<NonNullable<PopoverRootProps['onOpenChange']>>[1];

function Root({ open, defaultOpen = false, onOpenChange, ...props }: PopoverRootProps) {
  const [isOpen, setOpen] = useControllableState(open, defaultOpen, undefined, 'KitPopover');
  const change = (next: boolean, details: OpenChange) => {
    onOpenChange?.(next, details);
    if (!details.isCanceled) setOpen(next);
  };
  return (
    <ClosePopover value={() => change(false, ownChange())}>
      <Popover.Root {...props} open={isOpen} onOpenChange={change} />
    </ClosePopover>
  );
}

/** A change that the popover's own content asks for. */
function ownChange(): OpenChange {
  const details = {
    reason: 'imperative-action',
    event: new Event('close'),
    isCanceled: false,
    cancel() {
      details.isCanceled = true;
    },
    allowPropagation() {},
  };
  return details as unknown as OpenChange;
}

export interface KitPopoverPopupProps extends Omit<PopoverContentProps, 'children'> {
  children: ReactNode | ((close: () => void) => ReactNode);
}

function Popup({ children, ...props }: KitPopoverPopupProps) {
  const close = useContext(ClosePopover);
  return (
    <Popover.Content {...props}>
      {typeof children === 'function' ? children(close) : children}
    </Popover.Content>
  );
}

export const KitPopover = { ...Popover, Root, Popup };
