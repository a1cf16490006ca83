import type { GuestEvent, GuestPartition } from '../../../contracts/bridges/guestLine.ts';
import { type OpenGuest, openGuest } from './openGuest.ts';

/** Where a guest is shown now, and who gets its events. */
export interface GuestPlace {
  element: Element;
  onRefused(): void;
  onEvent(event: GuestEvent): void;
}

/** A guest with its frame. Unlike a frame that React draws, it can go on in another place. */
export interface GuestFrame extends OpenGuest {
  readonly url: string;
  readonly element: HTMLIFrameElement;
  moveTo(place: GuestPlace): void;
}

/** Hands guests on from one view to the next, which then needn't load them anew. */
export interface GuestKeeper {
  /** Returns the guest that is kept for the address, moved to its new place, or else a new one. */
  take(url: string, place: GuestPlace, create: () => GuestFrame): GuestFrame;
  /** Returns false when the view has to end the guest. */
  keep(guest: GuestFrame): boolean;
}

export function createGuestFrame(
  of: { url: string; partition: GuestPartition },
  first: GuestPlace,
): GuestFrame {
  const element = document.createElement('iframe');
  element.className = 'tamb-guest-page';
  let place = first;
  const guest = openGuest(globalThis.tamb.guests, {
    ...of,
    onAttached({ src, sandbox, allow }) {
      element.setAttribute('sandbox', sandbox);
      element.allow = allow;
      element.src = src;
      place.element.append(element);
    },
    onRefused: () => place.onRefused(),
    onEvent(event) {
      // Otherwise the browser would show its own error page.
      if (event.kind === 'load-failed' || event.kind === 'gone') element.remove();
      place.onEvent(event);
    },
  });
  return {
    ...guest,
    url: of.url,
    element,
    moveTo(next) {
      place = next;
      // `append` would load it anew.
      if (element.isConnected && next.element.isConnected) next.element.moveBefore(element, null);
    },
    end() {
      guest.end();
      element.remove();
    },
  };
}
