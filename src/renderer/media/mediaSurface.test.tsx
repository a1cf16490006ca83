import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../client/notices/Toasts.tsx';
import { openTestClient } from '../client/testing/testClient.ts';
import { createTestHost } from '../client/testing/testHost.ts';
import { TambClientProvider } from '../client/useClient.tsx';
import { AttachmentList } from './AttachmentList.tsx';
import { MediaSurface } from './MediaSurface.tsx';
import { InlineAudio } from './players/InlineAudio.tsx';

test('an open picture closes when the user switches to another chat', async () => {
  const host = createTestHost();
  host.handlers.resolveAttachmentMedia = () => ({ kind: 'image', src: 'data:,', width: 90, height: 90 });
  const { client } = await openTestClient(host, createManualClock());
  // A Bot that isn't in the list would be deselected once the list has loaded.
  client.selection.select(host.coordinatorOf('ada').agentId);
  const { container } = await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <MediaSurface inRoom={false}>
          <AttachmentList attachments={[{ source: '/store/bay.jpg', name: 'bay.jpg', kind: 'image' }]} />
        </MediaSurface>
      </ToastProvider>
    </TambClientProvider>,
  );
  const isOpen = () => document.querySelector('[role="dialog"]') !== null;
  container.querySelector('button')!.click();
  await expect.poll(isOpen).toBe(true);
  client.selection.select('elsewhere');
  await expect.poll(isOpen).toBe(false);
});

test('a sound shown in two places plays in only one of them', async () => {
  const host = createTestHost();
  host.handlers.resolveAttachmentMedia = () => ({ kind: 'audio', src: 'data:,' });
  const { client } = await openTestClient(host, createManualClock());
  const player = { href: '/store/rain.mp3', name: 'rain.mp3', onUnavailable() {} };
  const { container } = await mount(
    <TambClientProvider client={client}>
      <InlineAudio {...player} surface="chat" />
      <InlineAudio {...player} surface="fullscreen" />
    </TambClientProvider>,
  );
  await expect.poll(() => container.querySelectorAll('audio').length).toBe(2);
  const sounds = [...container.querySelectorAll('audio')].map((element) => {
    let isPaused = true;
    Object.defineProperty(element, 'paused', { get: () => isPaused });
    const turn = (next: boolean) => {
      if (isPaused === next) return;
      isPaused = next;
      element.dispatchEvent(new Event(next ? 'pause' : 'play'));
    };
    element.pause = () => turn(true);
    return { play: () => act(async () => turn(false)), isPaused: () => isPaused };
  });
  await sounds[0]!.play();
  await sounds[1]!.play();
  expect(sounds.map(({ isPaused }) => isPaused())).toEqual([true, false]);
  await sounds[0]!.play();
  expect(sounds.map(({ isPaused }) => isPaused())).toEqual([false, true]);
});
