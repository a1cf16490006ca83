import { Children, isValidElement, type ReactElement, type ReactNode } from 'react';
import { TooltipPopup, type TooltipPopupProps } from './TooltipPopup.tsx';
import { TooltipRoot, type TooltipRootProps } from './TooltipRoot.tsx';
import { TooltipTrigger, type TooltipTriggerProps } from './TooltipTrigger.tsx';

type TriggerAttributes = Omit<TooltipTriggerProps, 'children' | 'content'>;

export interface TooltipProps
  extends TriggerAttributes,
    Omit<TooltipRootProps, 'children'>,
    Omit<TooltipPopupProps, 'anchor' | 'ariaLabel'> {
  /** The trigger. */
  children: ReactNode;
  /** Names the popup. */
  'aria-label'?: string;
}

/** A few words about one element, beside it. */
export function Tooltip({
  children,
  content,
  'aria-label': ariaLabel,
  width,
  minWidth,
  maxWidth,
  placement,
  offset,
  sameAxisOnly,
  openDelay,
  closeDelay,
  disabled,
  open,
  defaultOpen,
  onOpenChange,
  onOpenChangeComplete,
  ...attributes
}: TooltipProps) {
  if (Children.count(children) !== 1 || !isValidElement(children)) return children;
  return (
    <TooltipRoot
      {...{ placement, offset, sameAxisOnly, openDelay, closeDelay, disabled }}
      {...{ open, defaultOpen, onOpenChange, onOpenChangeComplete }}
    >
      <TooltipTrigger {...attributes}>{children as ReactElement<object>}</TooltipTrigger>
      <TooltipPopup {...{ content, ariaLabel, width, minWidth, maxWidth }} />
    </TooltipRoot>
  );
}
Tooltip.Root = TooltipRoot;
Tooltip.Trigger = TooltipTrigger;
Tooltip.Popup = TooltipPopup;
