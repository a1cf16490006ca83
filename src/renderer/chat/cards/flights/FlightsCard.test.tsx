import type { ComponentProps } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { HOUR_MS } from '../../../../foundation/timing/durations.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { TranscriptInteractionsProvider } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { cardAnswerKeyOf } from '../cardAnswerKey.ts';
import { RepricedActions } from './booking/RepricedActions.tsx';
import { FlightListActions } from './FlightListActions.tsx';
import FlightsCard from './FlightsCard.tsx';
import { rowInteractions } from '../../entry-views/testing/rowInteractions.ts';

async function mountCard(
  card: ComponentProps<typeof FlightsCard>['card'],
  { tabId }: { tabId?: string } = {},
) {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  const at = { agentId, sessionId: '', entryId: 'a', entryTimestampMs: 1, cardIndex: 0 };
  if (tabId)
    client.localAnswers.record('flight-choice', { agentId, entryId: cardAnswerKeyOf(at) }, { tabId });
  const interactions = rowInteractions({ agentId });
  const { container } = await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <TranscriptInteractionsProvider interactions={interactions}>
          <FlightsCard mode="ask" card={card} at={at} isSuperseded={false} />
        </TranscriptInteractionsProvider>
      </ToastProvider>
    </TambClientProvider>,
  );
  return { host, container };
}

test('a card whose picked tab is gone, since the Bot replaced its offers, shows its default tab', async () => {
  const { container } = await mountCard(sampleCards.flights, { tabId: 'gone' });
  expect(container.querySelectorAll('.tamb-flight-offer')).not.toHaveLength(0);
});

test('prices expire by the service’s clock, not by this computer’s', async () => {
  const { flights } = sampleCards;
  const expiresAtMs = Date.now() - HOUR_MS;
  const offers = flights.offers.map((offer) => ({ ...offer, expiresAtMs }));
  const { host, container } = await mountCard({ ...flights, offers });
  expect(container.textContent).toContain('Refresh prices');
  onTestFinished(() => host.emit('clock-lead-changed', 0));
  host.emit('clock-lead-changed', 2 * HOUR_MS);
  await vi.waitFor(() => expect(container.textContent).not.toContain('Refresh prices'));
});

test('the Bot is told whose prices to look up again, since it may have shown several', async () => {
  const onAsk = vi.fn();
  const { flights, flight_detail: detail } = sampleCards;
  const at = { agentId: 'bot', sessionId: '', entryId: 'a', entryTimestampMs: 1, cardIndex: 0 };
  const { container } = await mount(
    <>
      <FlightListActions card={flights} isStale onAsk={onAsk} onShowMore={null} />
      <RepricedActions {...{ ...detail, at, onAsk }} state={{ kind: 'expired' }} book={null} />
    </>,
  );
  const buttons = [...container.querySelectorAll('button')];
  for (const button of [buttons.at(0), buttons.at(-1)]) button?.click();
  const [date, origin] = [flights.search.journeys[0]?.date, detail.offer.journeys[0]?.origin.iata];
  expect(onAsk.mock.calls).toEqual([
    [expect.stringMatching(`these flight prices: .* on ${date}`)],
    [expect.stringMatching(`for this flight: .*${origin} to`)],
  ]);
});
