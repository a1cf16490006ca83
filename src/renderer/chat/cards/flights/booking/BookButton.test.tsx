import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sampleCards } from '../../../../../card-formats/samples/sampleCards.ts';
import { createManualClock } from '../../../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../../../client/testing/testClient.ts';
import { createTestHost } from '../../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../../client/useClient.tsx';
import { BookButton } from './BookButton.tsx';

test('a flight is requested once, also by a row that was mounted anew; a failed request leaves the link', async () => {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  const { offer, search } = sampleCards.flight_detail;
  const send = vi.fn(async () => true);
  const page = document.createElement('div');
  const root = createRoot(page);
  onTestFinished(() => root.unmount());
  function mount(key: string, entryId: string) {
    const at = { agentId, sessionId: '', entryId, entryTimestampMs: 1, cardIndex: 0 };
    flushSync(() =>
      root.render(
        <TambClientProvider client={client}>
          <BookButton key={key} {...{ at, offer, search }} book={{ kind: 'agent', send, openLink() {} }} />
        </TambClientProvider>,
      ),
    );
    return page.querySelector('button')!;
  }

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
