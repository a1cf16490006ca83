import { Tooltip as Primitive } from '@base-ui/react/tooltip';
import { type CSSProperties, type ReactNode, useCallback, useContext } from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import { closeOnScroll } from './closeOnScroll.ts';
import './floatingSurface.css';
import { InstantDismiss } from './instantDismiss.ts';
import { PopupPortal } from './PopupPortal.tsx';
import { placePopup } from './placement.ts';
import './Tooltip.css';
import { TooltipContext } from './tooltipContext.ts';

export interface TooltipPopupProps extends Pick<CSSProperties, 'width' | 'minWidth' | 'maxWidth'> {
  /** A function is called only when the tooltip shows. */
  content: ReactNode | (() => ReactNode);
  anchor?: Primitive.Positioner.Props['anchor'];
  ariaLabel?: string | undefined;
}

export function TooltipPopup({ content, anchor, ariaLabel, width, minWidth, maxWidth }: TooltipPopupProps) {
  const tooltip = useRequiredContext(TooltipContext, 'Tooltip.Popup', 'Tooltip.Root');
  const { handle, isOpen } = tooltip;
  const isDismissed = useContext(InstantDismiss);
  const closeWithTrigger = useCallback(
    (popup: HTMLElement | null) =>
      closeOnScroll(
        () => handle.close(),
        () => triggerOf(popup),
      )(popup),
    [handle],
  );
  if (!tooltip.isPopupNeeded || isDismissed) return null;
  return (
    <Primitive.Root
      handle={handle}
      open={isOpen}
      disabled={tooltip.isDisabled}
      disableHoverablePopup
      onOpenChange={tooltip.onOpenChange}
      onOpenChangeComplete={tooltip.onOpenChangeComplete}
    >
      <PopupPortal as={Primitive.Portal} layer="tooltip">
        {(layer) => (
          <Primitive.Positioner {...placePopup(tooltip)} anchor={anchor} style={layer.style}>
            <Primitive.Popup
              ref={closeWithTrigger}
              className="ui-floating ui-tooltip"
              data-component="tooltip-popup"
              id={tooltip.descriptionId}
              role="tooltip"
              aria-label={ariaLabel}
              style={{ width, minWidth, maxWidth }}
            >
              {typeof content === 'function' ? content() : content}
            </Primitive.Popup>
          </Primitive.Positioner>
        )}
      </PopupPortal>
    </Primitive.Root>
  );
}

const triggerOf = (popup: HTMLElement | null) =>
  popup && popup.ownerDocument.querySelector(`[aria-describedby~="${CSS.escape(popup.id)}"]`);
