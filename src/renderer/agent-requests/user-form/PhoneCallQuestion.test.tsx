import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { STANDALONE_ADJACENCY } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';
import { sent } from '../../chat/rows/testing/sampleEntries.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { UserFormEntry } from './UserFormCard.tsx';

test.each([
  ['stays in a line while the call goes on', 60_000, 'Not answered At eight?'],
  ['is gone once the call waits no more', -1, ''],
])('a question that was dismissed %s', async (_, leftMs, shown) => {
  const { client } = await openTestClient(createTestHost(), createManualClock());
  const entry = sent('question', {
    type: 'user-form',
    formRequest: { title: 'At eight?', fields: [{ id: 'answer', label: 'Answer', type: 'text' }] },
    phoneCallQuestion: { expiresAtMs: Date.now() + leftMs },
  });
  const { container } = await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <TranscriptInteractionsProvider interactions={rowInteractions()}>
          <UserFormEntry
            entry={{ ...entry, formResolution: 'dismissed' }}
            agentId="bot"
            adjacency={STANDALONE_ADJACENCY}
          />
        </TranscriptInteractionsProvider>
      </ToastProvider>
    </TambClientProvider>,
  );
  expect(container.textContent).toBe(shown);
});
