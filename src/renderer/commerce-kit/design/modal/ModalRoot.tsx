import { Dialog } from '@base-ui/react/dialog';
import {
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createActivationGate } from '../../../../foundation/page/activationGate.ts';
import { ModalContext, type ModalContextValue, type ModalSize } from './modalContext.ts';
import { ModalSurroundingsContext, type StackPlace } from './modalSurroundings.ts';

/** Why a dialog opens or closes. Whoever hears of it can cancel it. */
export interface ModalChange {
  reason: string;
  event: Event;
  cancel(): void;
  readonly isCanceled: boolean;
}

export interface ModalProps
  extends Partial<
      Pick<
        ModalContextValue,
        'size' | 'fullHeight' | 'portal' | 'container' | 'disablePointerDismissal' | 'finalFocus'
      >
    >,
    Omit<
      Dialog.Root.Props,
      'open' | 'defaultOpen' | 'onOpenChange' | 'disablePointerDismissal' | 'children'
    > {
  open?: boolean | undefined;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean, change: ModalChange): void;
  mobileSize?: ModalSize | 'fullscreen';
  children?: ReactNode;
}

export function ModalRoot({
  open,
  defaultOpen = false,
  onOpenChange,
  size = 'md',
  mobileSize = size === 'custom' ? 'lg' : size,
  fullHeight = false,
  portal = true,
  container,
  disablePointerDismissal = false,
  finalFocus,
  children,
  ...rest
}: ModalProps) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen);
  const isForcedClosed = useForcedClose(open, onOpenChange);
  const isOpen = !isForcedClosed && (open ?? ownOpen);
  const { place, attachSurface } = useStackPlace();
  const lastCloseEvent = useRef<Event>(null);
  const [gate] = useState(createActivationGate);
  useEffect(() => (isOpen ? gate.watch(document) : undefined), [gate, isOpen]);

  const takeChange = (next: boolean, change: Dialog.Root.ChangeEventDetails) => {
    if (!next) {
      const isWaking = change.reason === 'outside-press' && !gate.allows();
      if (isWaking || isRefused(change, place.current)) {
        change.cancel();
        change.allowPropagation();
        return;
      }
      // One press may reach the primitive in two ways.
      if (change.event === lastCloseEvent.current) return;
      lastCloseEvent.current = change.event;
    }
    onOpenChange?.(next, change);
    if (!change.isCanceled) setOwnOpen(next);
  };

  const entrance = useEntrance(isOpen);
  const context = {
    size,
    mobileSize: mobileSize === 'fullscreen' ? 'lg' : mobileSize,
    fullHeight,
    portal,
    container,
    disablePointerDismissal,
    finalFocus,
    attachSurface,
    ...entrance,
  } as const;
  return (
    <Dialog.Root
      // The page itself never scrolls, so there is nothing to lock.
      modal="trap-focus"
      {...rest}
      open={isOpen}
      onOpenChange={takeChange}
      disablePointerDismissal={disablePointerDismissal}
    >
      <ModalContext value={context}>{children}</ModalContext>
    </Dialog.Root>
  );
}

/** A dialog doesn't close when it loses the focus, nor on an Escape that is meant for something over it. */
const isRefused = ({ reason, event }: Dialog.Root.ChangeEventDetails, place: StackPlace | null): boolean =>
  reason === 'focus-out' ||
  (reason === 'escape-key' && (event.defaultPrevented || (place !== null && !place.isTop())));

function useStackPlace() {
  const { joinStack } = use(ModalSurroundingsContext);
  const place = useRef<StackPlace>(null);
  const attachSurface = useCallback(
    (surface: HTMLElement | null) => {
      if (!surface || !joinStack) return;
      const joined = joinStack(surface);
      place.current = joined;
      return () => {
        joined.leave();
        if (place.current === joined) place.current = null;
      };
    },
    [joinStack],
  );
  return { place, attachSurface };
}

/** Closes at once, even if the owner would refuse, and stays closed until the owner has followed. */
function useForcedClose(open: boolean | undefined, onOpenChange: ModalProps['onOpenChange']): boolean {
  const { isShut = false } = use(ModalSurroundingsContext);
  const [isLatched, setIsLatched] = useState(false);
  const isForced = open === true && (isShut || isLatched);
  if (isForced !== isLatched) setIsLatched(isForced);

  const tellOwner = useEffectEvent(() => onOpenChange?.(false, forcedClose()));
  useEffect(() => {
    if (isForced) tellOwner();
  }, [isForced]);
  return isForced;
}

const forcedClose = (): ModalChange => ({
  reason: 'forced-close',
  event: new Event('forced-close'),
  cancel() {},
  isCanceled: false,
});

function useEntrance(isOpen: boolean): Pick<ModalContextValue, 'enteredContentId' | 'claimEnter'> {
  const [enteredContentId, setEnteredContentId] = useState<string | null>(null);
  if (!isOpen && enteredContentId !== null) setEnteredContentId(null);
  return useMemo(
    () => ({
      enteredContentId,
      claimEnter(id) {
        if (!isOpen) return () => {};
        setEnteredContentId((held) => held ?? id);
        return () => setEnteredContentId((held) => (held === id ? null : held));
      },
    }),
    [isOpen, enteredContentId],
  );
}
