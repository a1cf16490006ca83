import { act } from 'react';
import { expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { WaitingRecovery } from './ComposerNotices.tsx';

test('a returned prompt is in the field when the chat is opened, unless the user has written since', async () => {
  const { client } = await openTestClient(createTestHost(), realClock);
  const { drafts } = client;
  const draft = (prompt: string) => ({ prompt, attachments: [] });
  const openChat = () =>
    mount(
      <TambClientProvider client={client}>
        <WaitingRecovery agentId="a" slotKey="a" />
      </TambClientProvider>,
    );

  drafts.recoverDraft('a', draft('Refused'));
  const chat = await openChat();
  expect(drafts.snapshotsFor('a').get()).toEqual({ draft: draft('Refused'), recovery: null });

  await act(async () => {
    drafts.setDraft('a', draft('Next'));
    drafts.recoverDraft('a', draft('Refused'));
  });
  await act(async () => drafts.clearDraft('a'));
  await chat.unmount();
  await openChat();
  expect(drafts.snapshotsFor('a').get()).toEqual({ draft: null, recovery: draft('Refused') });
});
