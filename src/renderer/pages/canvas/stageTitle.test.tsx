import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { CanvasShare } from '../../../contracts/host/pages.ts';
import { realClock } from '../../../foundation/clock.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import type { StageTitle } from '../PageTitle.tsx';
import { useCanvasStageTitle } from './stageTitle.ts';

const locator = { kind: 'store', storeId: 'store', canvasId: 'garden' } as const;

test('a canvas’s new titles are sent in order, and no more of them once the account changes', async () => {
  const host = createTestHost();
  const sent: { title: unknown; answer: PromiseWithResolvers<object> }[] = [];
  host.handlers.renameCanvas = ({ title }) => {
    const answer = Promise.withResolvers<object>();
    sent.push({ title, answer });
    return answer.promise;
  };
  const { client } = await openTestClient(host, realClock);
  const handle = client.canvasShare.handleFor(locator);
  handle.patch({ share: { visibility: 'private', canRename: true } as CanvasShare });
  const shown: { title?: StageTitle } = {};
  function Probe() {
    const title = useCanvasStageTitle(locator, 'Garden', handle.state);
    shown.title = title;
    return null;
  }
  await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <Probe />
      </ToastProvider>
    </TambClientProvider>,
  );
  const { rename } = shown.title!.rename!;
  const titles = ['Basil', 'Thyme', 'Mint'];
  const renamed = Promise.allSettled(titles.map(rename));
  const answerNext = async (at: number) => {
    const { title, answer } = await vi.waitUntil(() => sent[at]);
    expect(sent).toHaveLength(at + 1);
    await act(async () => answer.resolve({ canvasId: 'garden', title }));
  };
  await answerNext(0);
  await vi.waitUntil(() => sent[1]);
  host.signIn('bo');
  await vi.waitUntil(() => client.accountSlot.get() === 'bo');
  await answerNext(1);
  await renamed;
  expect(sent.map(({ title }) => title)).toEqual(['Basil', 'Thyme']);
});
