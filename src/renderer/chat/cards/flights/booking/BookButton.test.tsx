import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sampleCards } from '../../../../../card-formats/samples/sampleCards.ts';
import { createManualClock } from '../../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../../client/testing/testClient.ts';
import { createTestHost } from '../../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../../client/useClient.tsx';
import { TranscriptInteractionsProvider } from '../../../entry-views/pieces/TranscriptInteractions.tsx';
import { rowInteractions } from '../../../entry-views/testing/rowInteractions.ts';
import { BookButton } from './BookButton.tsx';

async function openCard() {
  const host = createTestHost();
  const ada = host.coordinatorOf('ada');
  const { agentId } = ada;
  const { client } = await openTestClient(host, createManualClock());
  const { offer, search } = sampleCards.flight_detail;
  const send = vi.fn(async (_prompt: string) => true);
  const page = document.createElement('div');
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  const interactions = rowInteractions({ agentId });
  function mount(key: string, entryId: string) {
    const at = { agentId, sessionId: '', entryId, entryTimestampMs: 1, cardIndex: 0 };
    flushSync(() =>
      root.render(
        <TambClientProvider client={client}>
          <TranscriptInteractionsProvider interactions={interactions}>
            <BookButton key={key} {...{ at, offer, search }} book={{ kind: 'agent', send, openLink() {} }} />
          </TranscriptInteractionsProvider>
        </TambClientProvider>,
      ),
    );
    return page.querySelector('button')!;
  }
  return { ada, client, send, page, mount };
}

test('a flight is requested once, also by a row that was mounted anew; a failed request leaves the link', async () => {
  const { send, page, mount } = await openCard();
  const button = mount('first', 'a');
  button.click();
  button.click();
  mount('scrolled back', 'a').click();
  expect(send).toHaveBeenCalledOnce();

  send.mockResolvedValue(false);
  mount('another card', 'b').click();
  await vi.waitUntil(() => page.querySelector('[data-flight-book="link"]'));
  mount('that one again', 'b').click();
  expect(send).toHaveBeenCalledTimes(3);
});

test('a flight can be requested again once its request was cancelled on its way', async () => {
  const { ada, client, send, page, mount } = await openCard();
  ada.goLive();
  await vi.waitUntil(() => client.connection.snapshots.get().isStreamLive);
  const noConnection = { code: 'gateway-unreachable', message: 'Lost.', transportKind: 'refused' } as const;
  ada.nextReplies.push(noConnection, noConnection);
  const { agentId } = ada;
  send.mockImplementation((prompt) => client.sendJournal.sendPrompt({ agentId, prompt }).then(() => true));
  mount('first', 'a').click();
  const { snapshotsFor } = client.transcript;
  const waiting = await vi.waitUntil(() => [...snapshotsFor(agentId).get().sendStates.values()][0]);
  await vi.waitUntil(() => page.querySelector('[aria-disabled]'));
  await client.sendJournal.cancelQueued(waiting.nonce);
  await vi.waitUntil(() => !page.querySelector('[aria-disabled]'));
});
