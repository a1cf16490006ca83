import { useEffect, useRef, useState } from 'react';
import { useClient } from '../../../../client/useClient.tsx';
import { Button } from '../../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../../platform/stores/useStoreSelector.ts';
import { useLocalAnswerClaim } from '../../../answers/useLocalAnswerClaim.ts';
import { useTranscriptInteractions } from '../../../entry-views/pieces/TranscriptInteractions.tsx';
import { useEntriesSelector } from '../../actions/useEntriesSelector.ts';
import type { BookAction } from '../../actions/useTravelCardActions.ts';
import type { CardPosition } from '../../cardKind.ts';
import { cardAnswerKeyOf } from '../../cardAnswerKey.ts';
import { siteNameOf } from './airlineSites.ts';
import { type BookedOffer, flightBookingLinkOf } from './bookingLink.ts';
import { bookingRequestIdOf, flightBookingRequestOf } from './bookingRequest.ts';
import { text } from './messages.ts';

export interface BookButtonProps extends BookedOffer {
  at: CardPosition;
  book: BookAction;
  variant?: 'primary' | 'secondary';
}

export function BookButton({ at, book, variant = 'primary', ...booked }: BookButtonProps) {
  const texts = useTexts();
  const { say } = texts;
  const { offer } = booked;
  const { airlineCheckoutLinks: links, transcript } = useClient();
  const key = { ...at, offerId: offer.id };
  const link = useStoreSelector(links.snapshots, () => flightBookingLinkOf(booked, links.checkoutAt(key)));
  const { sentOfferId, claim, release } = useLocalAnswerClaim({
    agentId: at.agentId,
    entryId: cardAnswerKeyOf(at, offer.id),
  });
  const requestId = useEntriesSelector(offer.id, bookingRequestIdOf);
  const { agentId, sessionId } = useTranscriptInteractions();
  const isWaiting = useStoreSelector(
    transcript.snapshotsFor(agentId, { sessionId }),
    ({ sendStates }) => requestId !== undefined && sendStates.has(requestId),
  );
  const wasWaiting = useRef(isWaiting);
  // The request can still be cancelled while it waits to be sent.
  useEffect(() => {
    if (wasWaiting.current && requestId === undefined) release();
    wasWaiting.current = isWaiting;
  }, [isWaiting, requestId, release]);
  const [unsentOfferId, setUnsentOfferId] = useState<string>();
  const isUnsent = unsentOfferId === offer.id;
  const resolve = () => void links.resolve(key);
  const resolveFirst = () => links.checkoutAt(key).phase === 'idle' && resolve();
  const shared = {
    variant,
    onFocus: resolve,
    onPointerEnter: resolve,
    // React reports no pointer entering when the button appears under a resting pointer.
    onPointerOver: resolveFirst,
    onPointerMove: resolveFirst,
  };

  async function askBot(send: (prompt: string, shownText: string) => Promise<boolean>) {
    if (!claim(offer.id)) return;
    const { prompt, shownText } = flightBookingRequestOf(booked, links.freshUrlOf(key) ?? undefined, texts);
    if (await send(prompt, shownText)) return;
    release();
    setUnsentOfferId(offer.id);
  }

  function openLink() {
    // The checkout link may have expired since the last render.
    const current = flightBookingLinkOf(booked, links.checkoutAt(key));
    if (current) book.openLink(current);
  }

  if (book.kind === 'agent' && offer.bookability === 'bookable' && !(isUnsent && link))
    return sentOfferId ? (
      <Button data-flight-book="agent" variant="secondary" leadingIcon="check" aria-disabled>
        {say(text.requested)}
      </Button>
    ) : (
      <Button data-flight-book="agent" {...shared} onClick={() => void askBot(book.send)}>
        {say(text.book)}
      </Button>
    );
  if (!link) return null;
  return (
    <>
      <Button
        data-flight-book="link"
        {...shared}
        trailingIcon="arrow-right-up"
        title={siteNameOf(link.url)}
        onKeyDown={(event) => event.repeat && event.key === 'Enter' && event.preventDefault()}
        onClick={() => openLink()}
      >
        {say(text.bookOnSite)}
      </Button>
      {isUnsent && (
        <KitText role="alert" level="label" color="red">
          {say(text.notSent)}
        </KitText>
      )}
    </>
  );
}
