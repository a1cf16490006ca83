import { Dialog } from '@base-ui/react/dialog';
import {
  type ComponentProps,
  type MouseEvent,
  type Ref,
  type RefObject,
  type ReactNode,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { classNames } from '../classNames.ts';
import { useMediaQuery, useReducedMotion } from '../media.ts';
import { useMergedRefs } from '../mergeRefs.ts';
import { useScrollFade } from '../scrollFade.ts';
import { ModalFooter } from './ModalFooter.tsx';
import { ModalHeader } from './ModalHeader.tsx';
import { type ModalFocus, useModal } from './modalContext.ts';
import { ModalBody, ModalDescription, ModalTitle, PanelSurface } from './modalTexts.tsx';
import { type PanelParts, PanelPartsContext } from './panelParts.ts';
import { narrowWindow, useSheetScrollDismiss } from './sheetDismiss.ts';
import { surfaceSlot } from './surfaceSize.ts';

export interface ModalContentProps extends Omit<ComponentProps<'div'>, 'ref'> {
  ref?: Ref<HTMLDivElement>;
  backdropClassName?: string;
  backdropBlur?: boolean;
  /** Without one, the first control that is not in the header. */
  initialFocus?: Dialog.Popup.Props['initialFocus'];
  finalFocus?: ModalFocus;
  children?: ReactNode;
}

export function ModalContent(props: ModalContentProps) {
  const { portal, container } = useModal();
  const [place, setPlace] = useState<HTMLElement | null>(null);
  if (portal)
    return (
      <Dialog.Portal {...(container && { container })}>
        <Surface {...props} />
      </Dialog.Portal>
    );
  return (
    <div ref={setPlace} className="zellds-modal-place">
      {place && (
        <Dialog.Portal container={place}>
          <Surface {...props} />
        </Dialog.Portal>
      )}
    </div>
  );
}

function Surface({
  ref,
  className,
  backdropClassName,
  backdropBlur = false,
  initialFocus,
  finalFocus,
  children,
  ...rest
}: ModalContentProps) {
  const modal = useModal();
  const enters = useEnters();
  const surface = useRef<HTMLDivElement>(null);
  const scroller = useRef<HTMLDivElement>(null);
  const backdrop = useRef<HTMLDivElement>(null);
  const closeButton = useRef<HTMLButtonElement>(null);
  const isSheet = useMediaQuery(narrowWindow) && !modal.disablePointerDismissal;
  const sentinel = useSheetScrollDismiss(closeButton, backdrop, isSheet);
  const surfaceRef = useMergedRefs(useMergedRefs(surface, modal.attachSurface), ref);

  return (
    <>
      <Dialog.Backdrop
        // Also for a dialog that opens from another one.
        forceRender
        ref={backdrop}
        onMouseDown={keepFocus}
        className={classNames('zellds-modal-backdrop', backdropClassName)}
        data-enters={enters || undefined}
        data-blur={backdropBlur || undefined}
      />
      <Dialog.Viewport
        className="zellds-modal-viewport"
        data-sheet={isSheet || undefined}
        onMouseDown={keepFocus}
      >
        <Dialog.Popup
          aria-modal
          {...rest}
          ref={surfaceRef}
          data-slot={surfaceSlot}
          data-size={modal.size}
          data-mobile-size={modal.mobileSize}
          data-full-height={modal.fullHeight || undefined}
          data-enters={enters || undefined}
          className={classNames('zell-commerce', 'zellds-modal-surface', className)}
          initialFocus={initialFocus ?? (() => firstControl(surface.current) ?? true)}
          finalFocus={finalFocus ?? modal.finalFocus}
        >
          <div ref={useMergedRefs(scroller, useScrollFade('y'))} className="zellds-modal">
            <PanelPartsContext value={useModalParts(scroller)}>{children}</PanelPartsContext>
          </div>
          {/* Pressed when the sheet is dragged away: the header may have no button of its own. */}
          <Dialog.Close ref={closeButton} hidden />
        </Dialog.Popup>
        {isSheet && (
          <>
            <span ref={sentinel} className="zellds-modal-sentinel" />
            <span className="zellds-modal-room" />
          </>
        )}
      </Dialog.Viewport>
    </>
  );
}

/** A press beside a dialog that stays open must not take the focus out of it. */
const keepFocus = (event: MouseEvent) => {
  if (event.target === event.currentTarget) event.preventDefault();
};

/** Whether this content brings the dialog in, or only follows another one in it. */
function useEnters(): boolean {
  const { enteredContentId, claimEnter } = useModal();
  const id = useId();
  const [enters] = useState(enteredContentId === null);
  const claim = useRef(claimEnter);
  useLayoutEffect(() => claim.current(id), [id]);
  return enters;
}

const controls = 'a[href], button, input, select, textarea, [tabindex="0"]';
const passedOver = ':disabled, [hidden], [tabindex="-1"], [aria-hidden="true"], .zellds-modal-header *';

/** Whoever opens a dialog doesn't want to close it first of all. */
const firstControl = (surface: HTMLElement | null): HTMLElement | undefined =>
  [...(surface?.querySelectorAll<HTMLElement>(controls) ?? [])].find(
    (control) => !control.matches(passedOver),
  );

function useModalParts(scroller: RefObject<HTMLElement | null>): PanelParts {
  const isStill = useReducedMotion();
  return useMemo(
    () => ({
      Header: ModalHeader,
      Title: ModalTitle,
      Description: ModalDescription,
      Body: ModalBody,
      Footer: ModalFooter,
      Surface: PanelSurface,
      swapStep(apply, focusTarget) {
        flushSync(apply);
        focusTarget()?.focus();
        if (!isStill) scroller.current?.animate({ opacity: [0, 1] }, { duration: 150, easing: 'ease-out' });
      },
    }),
    [scroller, isStill],
  );
}
