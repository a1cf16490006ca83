import { Dialog as Primitive } from '@base-ui/react/dialog';
import {
  type ReactElement,
  type ReactNode,
  type Ref,
  use,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
} from 'react';
import type { Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { refuseEarlyPresses } from '../../stray-input/earlyPress.ts';
import { tabbableElements } from '../../input/tabbable.ts';
import { IsClosingContext } from '../../overlays/closingView.ts';
import { useCoveredShell } from '../../overlays/coveredRegions.ts';
import { topSurface } from '../../overlays/openStack.ts';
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
  /** The dialog comes by itself, and takes no press or key that was meant for what was there before. */
  isUnasked?: boolean | undefined;
  /** Names a dialog that has no title. */
  'aria-label'?: string;
  className?: string;
  rootStyle?: RootStyle;
  backdropStyle?: RootStyle;
  ref?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** Asks for an answer, or holds a task of its own, over everything else. While it is open, the window behind it takes no part. */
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
  isUnasked = false,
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
  useCoveredShell({ isCovered: modal && isOpen, surface: className ?? label ?? 'dialog' });
  useLayoutEffect(() => {
    if (isUnasked && isOpen) refuseEarlyPresses('dialog');
  }, [isUnasked, isOpen]);
  const isClosing = use(IsClosingContext);
  // A popup that closes above this dialog may give the focus to something behind it, as those of another kit do.
  useEffect(() => {
    if (!modal || !isOpen) return undefined;
    let isEntered = popupRef.current?.contains(document.activeElement) ?? false;
    let pending: Handle | null = null;
    const fetchBack = () => {
      // On a busy computer, closing can take a while, in which the user may be writing elsewhere.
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
                // After a press beside a form that stays open, the user goes on writing in it.
                onMouseDown={(event) => event.preventDefault()}
                {...composeStyle({ rootClass: 'ui-dialog-backdrop', styles: [layer.style, backdropStyle] })}
              />
            )}
            <Primitive.Viewport className="ui-dialog-viewport" style={layer.style}>
              <Primitive.Popup
                initialFocus={firstFocus}
                {...composeStyle({ rootClass: 'ui-floating ui-dialog', styles: rootStyle, className })}
                {...popupProps}
                finalFocus={finalFocus ?? popupProps.finalFocus}
                render={<div ref={ref} />}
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

/** Code that closes the dialog may first move the focus to its next place, while the dialog is still there. */
const closingTime = createDelayPolicy({ name: 'dialog-focus', delayMs: 150 });

function elementOf(focus: NonNullable<DialogRootProps['initialFocus']>): HTMLElement | null {
  const asked = typeof focus === 'function' ? focus('keyboard') : focus;
  if (asked instanceof HTMLElement) return asked;
  return asked && typeof asked === 'object' ? asked.current : null;
}

/** The dialog's own guards, which pass the focus on to its other end, are hidden from screen readers too. */
const isBehind = (element: Element | null, popup: HTMLElement) =>
  element !== null &&
  !popup.contains(element) &&
  !element.matches('[data-base-ui-focus-guard]') &&
  element.closest('[aria-hidden="true"]') !== null;

/** Leaves out the close button: nobody opens a dialog just to close it. */
export const firstControl = (dialog: HTMLElement | null) =>
  dialog &&
  tabbableElements(dialog)
    .filter(isHtml)
    .find((element) => !element.matches('.ui-dialog-close'));

const isHtml = (element: Element): element is HTMLElement => element instanceof HTMLElement;
