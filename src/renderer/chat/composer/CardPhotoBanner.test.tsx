import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { CardPhotoBanner } from './CardPhotoBanner.tsx';
import { draftOf } from './intake/fillComposer.ts';

test('a card’s photo leaves the message for the vault, and other images stay', async () => {
  const host = createTestHost();
  const discard = vi.fn();
  host.handlers.discardStagedAttachment = discard;
  const { client } = await openTestClient(host, realClock);
  const { cardPhotos } = client;
  const attachments = ['card', 'cat', 'other'].map((name) => ({ path: `/staged/${name}`, name }));
  client.drafts.setDraftContent('a', { prompt: 'Hello', attachments });
  const card = new File(['card'], 'card');
  cardPhotos.flagCardPhoto('/staged/card', card);
  cardPhotos.flagCardPhoto('/staged/in another chat', card);

  const { container } = await mount(
    <TambClientProvider client={client}>
      <CardPhotoBanner slotKey="a" attachments={attachments} />
    </TambClientProvider>,
  );
  expect(container.textContent).toContain('This looks like a card');
  const save = [...container.querySelectorAll('button')].find((one) => one.textContent === 'Save to Vault');
  await act(async () => save?.click());
  expect(draftOf(client, 'a').attachments.map(({ name }) => name)).toEqual(['cat', 'other']);
  expect(discard.mock.calls).toEqual([[{ path: '/staged/card' }]]);
  expect(cardPhotos.cardPhotoHandoff.get()).toEqual([card]);
  expect([...cardPhotos.flaggedCardPhotos.get().keys()]).toEqual(['/staged/in another chat']);
});
