import { useEffect, useImperativeHandle, useRef } from 'react';
import {
  type ArrowKey,
  arrowKey,
  closedPage,
  ORIGIN_RETURN_CHANNEL,
  PASSKEY_STALLED_CHANNEL,
  type PasskeyStall,
  passkeyStall,
  POPUP_CLOSED_CHANNEL,
  returnedPage,
  VNC_ARROW_KEY_CHANNEL,
  VNC_INPUT_CHANNEL,
  VNC_INTERACTIVE_CHANNEL,
  VNC_LEAVE_CHANNEL,
  VNC_LIVENESS_CHANNEL,
  VNC_SESSION_CHANNEL,
  VNC_VISIBLE_CHANNEL,
  type VncSessionReport,
  type VncStall,
  vncSessionNote,
  vncStall,
} from '../../../contracts/bridges/guestChannels.ts';
import { LOCKED_DOWN_PARTITION } from '../../../contracts/bridges/guestLine.ts';
import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { GuestPage, type GuestPageProps } from './GuestPage.tsx';
import type { GuestHandle } from './openGuest.ts';

export interface VncPageProps extends Omit<GuestPageProps, 'partition' | 'isInert' | 'onNote'> {
  /** The full frame rate. Otherwise it is a preview, which follows slowly and takes no input. */
  isInteractive: boolean;
  /** An interactive view takes the focus, keys and pointer, and shares the clipboard. Otherwise the user watches. */
  hasInput: boolean;
  /** While false, no frames are fetched. */
  isVisible: boolean;
  onSession?(report: VncSessionReport): void;
  onArrowKey?(key: ArrowKey): void;
  /** Keys and clicks have gone unanswered for a while. */
  onStall?(stall: VncStall): void;
  /** The document is being replaced by another one, or loaded anew. */
  onClosed?(page: { url: string }): void;
  /** The browser has restored the document from its cache, without the connections that it had. */
  onReturned?(page: { origin: string; currentUrl: string }): void;
  onPasskeyStalled?(stall: PasskeyStall): void;
  /** The user has pressed Shift+Escape, the keyboard's way out: move the focus to a control. */
  onLeave?(): void;
}

interface ViewState extends Pick<VncPageProps, 'isInteractive' | 'hasInput' | 'isVisible'> {}

export function tellScreenState(
  guest: GuestHandle | null,
  { isInteractive, hasInput, isVisible }: ViewState,
): void {
  // Sent first, or a view that becomes interactive would have input for a moment.
  guest?.send(VNC_INPUT_CHANNEL, isInteractive && hasInput);
  guest?.send(VNC_INTERACTIVE_CHANNEL, isInteractive);
  guest?.send(VNC_VISIBLE_CHANNEL, isVisible);
}

/** The desktop of the user's box. */
export function VncPage(props: VncPageProps) {
  const { isInteractive, hasInput, isVisible, onSession, onArrowKey, onStall, onLeave, ref, ...others } =
    props;
  const { onClosed, onReturned, onPasskeyStalled, ...page } = others;
  const guest = useRef<GuestHandle>(null);
  useImperativeHandle(ref, () => guest.current!, []);
  useEffect(
    () => tellScreenState(guest.current, { isInteractive, hasInput, isVisible }),
    [isInteractive, hasInput, isVisible],
  );

  const onNote = (channel: string, value: unknown) => {
    const hand = <T,>(validator: RpcValidator<T>, to?: (note: T) => void) => {
      const read = validator.check(value, []);
      if (read.ok) to?.(read.value);
    };
    if (channel === VNC_SESSION_CHANNEL) hand(vncSessionNote, onSession);
    else if (channel === VNC_ARROW_KEY_CHANNEL) hand(arrowKey, onArrowKey);
    else if (channel === VNC_LIVENESS_CHANNEL) hand(vncStall, onStall);
    else if (channel === VNC_LEAVE_CHANNEL) onLeave?.();
    else if (channel === POPUP_CLOSED_CHANNEL) hand(closedPage, onClosed);
    else if (channel === ORIGIN_RETURN_CHANNEL) hand(returnedPage, onReturned);
    else if (channel === PASSKEY_STALLED_CHANNEL) hand(passkeyStall, onPasskeyStalled);
  };

  return (
    <GuestPage
      {...page}
      ref={guest}
      partition={LOCKED_DOWN_PARTITION}
      isInert={!(isInteractive && hasInput)}
      onNavigated={(url) => {
        tellScreenState(guest.current, props);
        page.onNavigated?.(url);
      }}
      onNote={onNote}
    />
  );
}
