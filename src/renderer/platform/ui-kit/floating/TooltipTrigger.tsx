import { mergeProps } from '@base-ui/react/merge-props';
import { Tooltip as Primitive } from '@base-ui/react/tooltip';
import { type ComponentPropsWithRef, cloneElement, type FocusEvent, type ReactElement, useId } from 'react';
import { flushSync } from 'react-dom';
import { useRequiredContext } from '../state/requiredContext.ts';
import { TooltipContext } from './tooltipContext.ts';

export interface TooltipTriggerProps extends Omit<ComponentPropsWithRef<'button'>, 'children' | 'disabled'> {
  children: ReactElement<{ id?: string; 'aria-describedby'?: string }>;
  /** False for a trigger that is only there to show the tooltip. */
  closeOnClick?: boolean | undefined;
}

export function TooltipTrigger({ children, closeOnClick, ...attributes }: TooltipTriggerProps) {
  const tooltip = useRequiredContext(TooltipContext, 'Tooltip.Trigger', 'Tooltip.Root');
  const { handle, isDisabled, isPopupNeeded, needPopup, openLater, cancelOpening } = tooltip;
  const ownId = useId();
  const { id = ownId, 'aria-describedby': description } = children.props;
  const described = { 'aria-describedby': [description, tooltip.descriptionId].filter(Boolean).join(' ') };

  const handlers = {
    onPointerEnter() {
      // The popup has to hear the events that follow this one.
      if (!isPopupNeeded && !isDisabled) flushSync(needPopup);
    },
    onFocus(event: FocusEvent<HTMLElement> & { preventBaseUIHandler(): void }) {
      // The primitive would open at once, and not at all while there is no popup yet.
      event.preventBaseUIHandler();
      if (isDisabled || !isForKeyboard(event)) return;
      needPopup();
      openLater(id);
    },
    onBlur: cancelOpening,
    onPointerDown: cancelOpening,
  };
  return (
    <Primitive.Trigger
      {...mergeProps<'button'>(handlers, attributes)}
      handle={handle}
      id={id}
      closeOnClick={closeOnClick}
      delay={tooltip.openDelay}
      closeDelay={tooltip.closeDelay}
      disabled={isDisabled}
      render={tooltip.isOpen ? cloneElement(children, described) : children}
    />
  );
}

/** A trigger may hold another one, which then speaks for itself. */
const isForKeyboard = ({ target, currentTarget }: FocusEvent<HTMLElement>) =>
  target.matches(':focus-visible') && target.closest('[data-base-ui-tooltip-trigger]') === currentTarget;
