import { PreviewCard as Primitive } from '@base-ui/react/preview-card';
import {
  type CSSProperties,
  type KeyboardEventHandler,
  type ReactElement,
  type ReactNode,
  type Ref,
  useContext,
  useRef,
} from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { ScrollArea, type ScrollAreaProps } from '../scroll-area/ScrollArea.tsx';
import { useControllableState } from '../state/useControllableState.ts';
import './floatingSurface.css';
import { InstantDismiss } from './instantDismiss.ts';
import { PopupPortal } from './PopupPortal.tsx';
import './PreviewCard.css';
import { type PlacementOptions, placePopup } from './placement.ts';
import { type OpenStateProps, shortcutBlock } from './useOpenState.ts';

interface CardLook extends Partial<PlacementOptions> {
  ariaLabel?: string;
  labelledBy?: string;
  /** A function is given a callback that closes the card. */
  content: ReactNode | ((close: () => void) => ReactNode);
  contentStyle?: CSSProperties;
  width?: number | string;
  maxWidth?: number | string;
  maxHeight?: number | string;
  scrollbarVisibility?: ScrollAreaProps['scrollbarVisibility'];
  surfaceClassName?: string;
  surfaceStyle?: RootStyle;
  onKeyDown?: KeyboardEventHandler;
  popupRef?: Ref<HTMLDivElement>;
}

export interface PreviewCardProps extends CardLook, OpenStateProps<Primitive.Root.ChangeEventDetails> {
  /** The trigger. */
  children: ReactElement;
  openDelay?: number;
  closeDelay?: number;
  disabled?: boolean;
}

/** Shows more about an element while the pointer rests on it. */
export function PreviewCard({
  children,
  openDelay = 300,
  closeDelay = 100,
  disabled = false,
  open,
  defaultOpen = false,
  onOpenChange,
  ...look
}: PreviewCardProps) {
  const isDismissed = useContext(InstantDismiss);
  const [isOpen, setIsOpen] = useControllableState(open, defaultOpen, undefined, 'PreviewCard');
  const actionsRef = useRef<Primitive.Root.Actions>(null);
  const isOff = disabled || isDismissed;
  if (isOff && isOpen && open === undefined) setIsOpen(false);
  return (
    <Primitive.Root
      open={isOpen && !isOff}
      actionsRef={actionsRef}
      onOpenChange={(next, change) => {
        if (isOff && next) return;
        onOpenChange?.(next, change);
        if (!change.isCanceled) setIsOpen(next);
      }}
    >
      <Primitive.Trigger render={children} delay={openDelay} closeDelay={closeDelay} />
      {!isDismissed && (
        <PreviewCardPopup {...look} isOpen={isOpen} close={() => actionsRef.current?.close()} />
      )}
    </Primitive.Root>
  );
}

interface PreviewCardPopupProps extends CardLook {
  isOpen: boolean;
  close: () => void;
}

function PreviewCardPopup({
  ariaLabel,
  labelledBy,
  close,
  content,
  contentStyle,
  isOpen,
  maxHeight = 'var(--available-height)',
  maxWidth,
  offset = 8,
  placement = 'top',
  sameAxisOnly,
  scrollbarVisibility,
  surfaceClassName,
  surfaceStyle,
  width,
  popupRef,
  onKeyDown,
}: PreviewCardPopupProps) {
  return (
    <PopupPortal as={Primitive.Portal} layer="tooltip">
      {(layer) => (
        <Primitive.Positioner
          {...placePopup({ placement, offset, sameAxisOnly })}
          className="ui-preview-card__positioner"
          style={layer.style}
        >
          <Primitive.Popup
            ref={popupRef}
            {...composeStyle({
              rootClass: 'ui-floating ui-preview-card',
              styles: [{ width, maxWidth }, surfaceStyle],
              className: surfaceClassName,
            })}
            {...shortcutBlock(isOpen)}
            role="dialog"
            aria-label={ariaLabel}
            aria-labelledby={labelledBy}
            onKeyDown={onKeyDown}
          >
            <ScrollArea maxHeight={maxHeight} scrollbarVisibility={scrollbarVisibility}>
              <div className="ui-preview-card__content" style={contentStyle}>
                {typeof content === 'function' ? content(close) : content}
              </div>
            </ScrollArea>
          </Primitive.Popup>
        </Primitive.Positioner>
      )}
    </PopupPortal>
  );
}
