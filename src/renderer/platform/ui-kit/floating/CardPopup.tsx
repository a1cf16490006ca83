import { PreviewCard as Primitive } from '@base-ui/react/preview-card';
import { type ReactNode, useCallback, useRef } from 'react';
import { isKitLayerOpen } from '../../overlays/openSurfaces.ts';
import { topSurface } from '../../overlays/openStack.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import { ScrollArea } from '../scroll-area/ScrollArea.tsx';
import {
  type CardLayer,
  CardLayerContext,
  type CardPayload,
  suppressedAttribute,
} from './cardLayerContext.ts';
import { closeOnScroll } from './closeOnScroll.ts';
import './floatingSurface.css';
import { PopupPortal } from './PopupPortal.tsx';
import './PreviewCard.css';
import { placePopup } from './placement.ts';

export interface CardPopupProps {
  ariaLabel?: string;
  /** Replaces the content that the trigger gives. */
  children?: ReactNode;
  maxHeight?: number | string;
  surfaceClassName?: string;
  surfaceStyle?: RootStyle;
}

export function CardPopup(props: CardPopupProps) {
  const layer = useRequiredContext(CardLayerContext, 'PreviewCardLayer.Popup', 'PreviewCardLayer');
  const popupRef = useRef<HTMLDivElement>(null);

  const change = (isOpen: boolean, details: Primitive.Root.ChangeEventDetails) => {
    if (isOpen && (details.trigger?.hasAttribute(suppressedAttribute) || isBelowOpenLayer(details.trigger)))
      return details.cancel();
    if (layer.triggerEscapeBubbles) details.allowPropagation();
    if (!isOpen && popupRef.current?.contains(document.activeElement)) layer.onCloseWithFocusInside?.();
    layer.owner.pass(isOpen ? (details.trigger?.id ?? null) : null);
  };
  return (
    <Primitive.Root handle={layer.handle} onOpenChange={change}>
      {({ payload }) => (
        <PopupPortal as={Primitive.Portal} layer="tooltip">
          {({ style }) => (
            <Primitive.Positioner {...placeCard(layer)} style={style}>
              {payload && <Card {...props} layer={layer} payload={payload} popupRef={popupRef} />}
            </Primitive.Positioner>
          )}
        </PopupPortal>
      )}
    </Primitive.Root>
  );
}

/** The card would cover the menu or the popover that the user has opened. */
const isBelowOpenLayer = (trigger: Element | undefined) =>
  isKitLayerOpen() && topSurface()?.contains(trigger ?? null) === false;

const placeCard = ({ placement = 'top', offset = 8, sameAxisOnly }: CardLayer) =>
  placePopup({ placement, offset, sameAxisOnly });

interface CardProps extends CardPopupProps {
  layer: CardLayer;
  payload: CardPayload;
  popupRef: { current: HTMLDivElement | null };
}

function Card({
  layer: { handle, dismissOnScroll },
  payload: { content, contentKey, triggerId },
  popupRef,
  ariaLabel,
  children = content,
  maxHeight,
  surfaceClassName,
  surfaceStyle,
}: CardProps) {
  const attach = useCallback(
    (popup: HTMLDivElement | null) => {
      popupRef.current = popup;
      return dismissOnScroll ? closeOnScroll(() => handle.close(), triggerId)(popup) : undefined;
    },
    [popupRef, dismissOnScroll, handle, triggerId],
  );
  return (
    <Primitive.Popup
      ref={attach}
      {...composeStyle({
        rootClass: 'ui-floating ui-preview-card-layer',
        styles: surfaceStyle,
        className: surfaceClassName,
      })}
      role="dialog"
      data-component="preview-card-layer-popup"
      aria-label={ariaLabel}
      aria-labelledby={ariaLabel ? undefined : triggerId}
    >
      {maxHeight === undefined ? (
        <div key={contentKey}>{children}</div>
      ) : (
        <ScrollArea key={contentKey} maxHeight={withinWindow(maxHeight)}>
          {children}
        </ScrollArea>
      )}
    </Primitive.Popup>
  );
}

const withinWindow = (height: number | string) =>
  `min(${typeof height === 'number' ? `${height}px` : height}, var(--available-height, 100vh))`;
