import { Dialog as Primitive } from '@base-ui/react/dialog';
import {
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
  use,
  useCallback,
  useEffect,
  useEffectEvent,
  useId,
  useState,
} from 'react';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { tabbableElements } from '../../input/tabbable.ts';
import { IsClosingContext } from '../../overlays/closingView.ts';
import { topSurface } from '../../overlays/openStack.ts';
import { useBothRefs } from '../state/bothRefs.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { DialogContext } from './dialogContext.ts';
import '../floating/floatingSurface.css';
import './Dialog.css';
import { PopupPortal } from '../floating/PopupPortal.tsx';
import { useOpenState } from '../floating/useOpenState.ts';

export interface DialogRootProps
  extends Pick<
      Primitive.Root.Props,
      'open' | 'defaultOpen' | 'onOpenChange' | 'onOpenChangeComplete' | 'disablePointerDismissal'
    >,
    Pick<Primitive.Popup.Props, 'initialFocus' | 'finalFocus'> {
  /** The dialog holds the focus, and what lies behind it can't be used. */
  modal?: boolean;
  /** Opens the dialog, unless `open` does. */
  trigger?: ReactElement;
  size?: 'sm' | 'md' | 'lg';
  role?: 'dialog' | 'alertdialog';
  /** Names a dialog that has no title. */
  'aria-label'?: string;
  className?: string;
  rootStyle?: RootStyle;
  backdropStyle?: RootStyle;
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** Asks for an answer, or holds a task of its own, over everything else. */
export function DialogRoot({
  open,
  defaultOpen,
  onOpenChange,
  onOpenChangeComplete,
  disablePointerDismissal,
  modal = true,
  trigger,
  size = 'md',
  role = 'dialog',
  'aria-label': label,
  className,
  rootStyle,
  backdropStyle,
  ref,
  initialFocus,
  finalFocus,
  children,
}: DialogRootProps) {
  const { isOpen, rootProps, popupProps, popupRef } = useOpenState('Dialog.Root', {
    open,
    defaultOpen,
    onOpenChange,
  });
  const firstFocus = initialFocus ?? (() => firstControl(popupRef.current) ?? true);
  const enter = useEffectEvent((popup: HTMLElement) => (elementOf(firstFocus) ?? popup).focus());
  const { noteFocus, wayBack } = useWayBack(isOpen, popupRef);
  const attach = useBothRefs(ref, noteFocus);
  const isClosing = use(IsClosingContext);
  // What a question over this dialog was raised from may be gone by its answer. The focus then goes behind this one.
  useEffect(() => {
    if (!modal || !isOpen) return undefined;
    let isEntered = popupRef.current?.contains(document.activeElement) ?? false;
    let pending: Handle | null = null;
    const fetchBack = () => {
      // On a busy computer that can take a while, in which the user may be writing elsewhere.
      if (isClosing()) {
        pending = closingTime.arm(fetchBack);
        return;
      }
      const popup = popupRef.current;
      if (!popup || topSurface() !== popup || !isBehind(document.activeElement, popup)) return;
      // A menu that opened the dialog gives the focus back to its own button, perhaps before the dialog has it.
      if (isEntered) popup.focus();
      else enter(popup);
    };
    const onFocus = ({ target }: FocusEvent) => {
      isEntered ||= target instanceof Element && popupRef.current?.contains(target) === true;
      pending?.dispose();
      pending = closingTime.arm(fetchBack);
    };
    document.addEventListener('focusin', onFocus);
    return () => {
      document.removeEventListener('focusin', onFocus);
      pending?.dispose();
    };
  }, [modal, isOpen, popupRef, isClosing]);
  const id = useId();
  const dialog = {
    titleId: `${id}-title`,
    descriptionId: `${id}-description`,
    onOpenChange(isOpen: boolean) {
      if (!isOpen) rootProps.actionsRef.current?.close();
    },
  };
  return (
    <Primitive.Root
      {...rootProps}
      {...{ onOpenChangeComplete, disablePointerDismissal }}
      // The page itself never scrolls, so there is nothing to lock.
      modal={modal && 'trap-focus'}
    >
      {trigger && <Primitive.Trigger render={trigger} />}
      <PopupPortal as={Primitive.Portal} layer="popover">
        {(layer) => (
          <>
            {modal && (
              <Primitive.Backdrop
                forceRender
                {...composeStyle({ rootClass: 'ui-dialog-backdrop', styles: [layer.style, backdropStyle] })}
              />
            )}
            <Primitive.Viewport className="ui-dialog-viewport" style={layer.style}>
              <Primitive.Popup
                initialFocus={firstFocus}
                finalFocus={finalFocus ?? wayBack}
                {...composeStyle({ rootClass: 'ui-floating ui-dialog', styles: rootStyle, className })}
                {...popupProps}
                render={<div ref={attach} />}
                role={role}
                aria-label={label}
                aria-labelledby={label ? undefined : dialog.titleId}
                aria-describedby={dialog.descriptionId}
                data-size={size}
              >
                <DialogContext value={dialog}>{children}</DialogContext>
              </Primitive.Popup>
            </Primitive.Viewport>
          </>
        )}
      </PopupPortal>
    </Primitive.Root>
  );
}

/**
 * To where the user was before a dialog whose field has `autoFocus`. The primitive looks only once that field has the
 * focus, and would go back to whatever another popup was opened from. All other dialogs it closes well by itself.
 */
function useWayBack(isOpen: boolean, popupRef: RefObject<HTMLElement | null>) {
  const [opening, setOpening] = useState<{ isOpen: boolean; from: Element | null }>({
    isOpen: false,
    from: null,
  });
  const [hasTakenFocus, setHasTakenFocus] = useState(false);
  if (opening.isOpen !== isOpen) setOpening({ isOpen, from: isOpen ? document.activeElement : opening.from });
  const noteFocus = useCallback((popup: HTMLElement | null) => {
    if (popup) setHasTakenFocus(popup.contains(document.activeElement));
  }, []);
  const { from } = opening;
  if (!hasTakenFocus || !(from instanceof HTMLElement) || from === document.body)
    return { noteFocus, wayBack: undefined };
  const wayBack = () => {
    const { activeElement } = document;
    const isElsewhere = activeElement !== document.body && !popupRef.current?.contains(activeElement);
    return !isElsewhere && (from.isConnected ? from : true);
  };
  return { noteFocus, wayBack };
}

/** Who closes the dialog may give the focus to its next place first, while the dialog still stands. */
const closingTime = createDelayPolicy({ name: 'dialog-focus', delayMs: 150 });

function elementOf(focus: NonNullable<DialogRootProps['initialFocus']>): HTMLElement | null {
  const asked = typeof focus === 'function' ? focus('keyboard') : focus;
  if (asked instanceof HTMLElement) return asked;
  return asked && typeof asked === 'object' ? asked.current : null;
}

/** The dialog's own guards, which pass the focus on to its other end, are hidden from readers too. */
const isBehind = (element: Element | null, popup: HTMLElement) =>
  element !== null &&
  !popup.contains(element) &&
  !element.matches('[data-base-ui-focus-guard]') &&
  element.closest('[aria-hidden="true"]') !== null;

/** Whoever opens a dialog doesn't want to close it first of all. */
export const firstControl = (dialog: HTMLElement | null) =>
  dialog &&
  tabbableElements(dialog)
    .filter(isHtml)
    .find((element) => !element.matches('.ui-dialog-close'));

const isHtml = (element: Element): element is HTMLElement => element instanceof HTMLElement;
