import { useMemo, useState } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';

/** Answers whether the request landed with the Bot. */
export type BookingSender = (prompt: string, displayText: string) => Promise<boolean>;

export interface BookingRequest {
  /** Names the booking, which isn't sent again while its request is on the way. */
  key: string;
  request: readonly [prompt: string, displayText: string];
  /** Opens when the request doesn't land. */
  siteUrl?: string | undefined;
  onLanded(): void;
}

export type BookingRoute = { kind: 'link' } | { kind: 'agent'; send(booking: BookingRequest): void };

export function createBookingRoute(
  sender: BookingSender | null,
  openSite: (url: string) => void,
  onSending: (keys: ReadonlySet<string>) => void = () => {},
): BookingRoute {
  if (!sender) return { kind: 'link' };
  const inFlight = new Set<string>();
  async function send({ key, request, siteUrl, onLanded }: BookingRequest) {
    if (inFlight.has(key)) return;
    inFlight.add(key);
    onSending(new Set(inFlight));
    try {
      if (await sender!(...request)) onLanded();
      else if (siteUrl) openSite(siteUrl);
    } finally {
      inFlight.delete(key);
      onSending(new Set(inFlight));
    }
  }
  return { kind: 'agent', send: (booking) => reportOutcome('card-book', send(booking)) };
}

export function useBookingRoute(sender: BookingSender | null) {
  const openSite = useLinkOpener();
  const [sending, setSending] = useState<ReadonlySet<string>>(new Set());
  const route = useMemo(() => createBookingRoute(sender, openSite, setSending), [sender, openSite]);
  return { route, sending };
}
