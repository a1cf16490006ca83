import { expect, test } from 'vitest';
import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { TranscriptInteractionsProvider } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { cardAnswerKeyOf } from '../cardAnswerKey.ts';
import FlightsCard from './FlightsCard.tsx';

test('a card whose picked tab is gone, since the Bot replaced its offers, shows its default tab', async () => {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  const at = { agentId, sessionId: '', entryId: 'a', entryTimestampMs: 1, cardIndex: 0 };
  client.localAnswers.record('flight-choice', { agentId, entryId: cardAnswerKeyOf(at) }, { tabId: 'gone' });
  const interactions = {
    agentId,
    isReadOnly: false,
    resolveEntry: () => null,
    isEntryInScope: () => true,
    scrollToEntry() {},
    revealEntry() {},
  };
  const { container } = await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <TranscriptInteractionsProvider interactions={interactions}>
          <FlightsCard mode="ask" card={sampleCards.flights} at={at} isSuperseded={false} />
        </TranscriptInteractionsProvider>
      </ToastProvider>
    </TambClientProvider>,
  );
  expect(container.querySelectorAll('.tamb-flight-offer')).not.toHaveLength(0);
});
