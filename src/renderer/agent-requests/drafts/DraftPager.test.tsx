import { act, useState } from 'react';
import { expect, test } from 'vitest';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { TranscriptInteractionsProvider } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { rowInteractions } from '../../chat/entry-views/testing/rowInteractions.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { DraftPager } from './DraftPager.tsx';
import { draftPlan } from './draftSendFlight.ts';

const sent: SendMessageEntry = {
  kind: 'send-message',
  id: 'b',
  message: { type: 'email-draft', draft: { to: ['bo@a.test'] } },
  draftSendState: 'sent',
};
const members = [{ ...sent, id: 'a', draftSendState: null, draftSendRefused: true }, sent];

test('an unsent draft is announced on the other pages of its batch, with a link to its own', async () => {
  const { client } = await openTestClient(createTestHost(), realClock);
  const Stack = () => {
    const [id, setId] = useState('b');
    return <DraftPager members={members} shown={members.find((one) => one.id === id)!} onTurn={setId} />;
  };
  const { container } = await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <TranscriptInteractionsProvider interactions={rowInteractions()}>
          <Stack />
        </TranscriptInteractionsProvider>
      </ToastProvider>
    </TambClientProvider>,
  );
  const notice = () => container.querySelector<HTMLElement>('[role=alert] button');
  expect(notice()?.textContent).toBe("Draft 1 of 2 · Couldn't send this draft");

  const [unsent] = members;
  const key = { agentId: 'bot', entryId: 'a' };
  const accept = async () => ({ accepted: true });
  const source = { sendDraft: accept, discardDraft: accept };
  const discarded = await draftPlan(unsent!, { source, clock: realClock }).send('discard', key);
  if (discarded.kind === 'landed')
    await act(async () => client.localAnswers.record('draft-accepted', key, discarded.sent));
  expect(notice()).toBeNull();
  await act(async () => client.localAnswers.clear('draft-accepted', key));
  await act(async () => notice()?.click());
  expect(container.textContent).toBe('Draft 1 of 2');
});
