import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { CanvasShareControl } from './CanvasShareControl.tsx';
import { DocumentShareControl } from './DocumentShareControl.tsx';

const share = { visibility: 'private', canShareToTeam: true, canSharePublic: true, pageUrl: null } as const;
const canvas = { kind: 'store', storeId: 'store', canvasId: 'garden' } as const;
const note = { storeId: 'store', documentId: 'note' };

test.each([
  ['document', <DocumentShareControl key="" locator={note} title="" share={share} />],
  ['canvas', <CanvasShareControl key="" locator={canvas} title="" />],
])('a %s made public is shown as public even if the answer was lost', async (_, control) => {
  let now: object = share;
  const loseAnswer = () => {
    now = { ...share, visibility: 'public' };
    throw new Error('lost');
  };
  const access = { principals: [], openToTeam: false, expectedStateToken: 'v1', owningTeamId: 7 };
  const host = createTestHost();
  Object.assign(host.handlers, {
    getDocument: () => ({ share: now }),
    setDocumentVisibility: loseAnswer,
    getCanvasShare: () => now,
    setCanvasVisibility: loseAnswer,
    getCanvasShareAccess: () => ({ kind: 'ready', access }),
  });
  const { client } = await openTestClient(host, realClock);
  await client.canvasShare.handleFor(canvas).load();
  await mount(
    <TambClientProvider client={client}>
      <ToastProvider>{control}</ToastProvider>
    </TambClientProvider>,
  );
  const press = async (selector: string) => {
    const element = await vi.waitUntil(() => document.querySelector<HTMLElement>(selector), { interval: 5 });
    await act(async () => element.click());
  };
  await press('.tamb-share-trigger:not([data-disabled])');
  await press('.tamb-page-share__audience');
  await press('[role=menuitemradio]:last-child');
  const popover = document.querySelector('.tamb-page-share');
  await vi.waitFor(() => expect(popover?.textContent).toContain('Anyone with the link'));
  expect(popover?.textContent).not.toContain('Couldn’t');
});
