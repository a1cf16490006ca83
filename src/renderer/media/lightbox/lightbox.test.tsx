import { expect, test } from 'vitest';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../client/notices/Toasts.tsx';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { useResolvedMedia } from '../resolution/useResolvedMedia.ts';
import { MediaImageView } from '../tiles/MediaImageView.tsx';
import { Lightbox } from './Lightbox.tsx';

const source = '/store/bay.jpg';
const LargeStatus = () => useResolvedMedia(source)?.status;

const offline = () => {
  throw new EdgeCallFailure({ code: 'source/capability-unavailable', detail: '' });
};

test.each([
  { large: 'unavailable', answer: offline, isShown: true },
  { large: 'missing', answer: () => null, isShown: false },
])('the lightbox shows a picture’s small version while the large one is $large: $isShown', async (given) => {
  const host = createTestHost();
  host.handlers.resolveAttachmentMedia = ({ rendition }) =>
    rendition === 'tile-64' ? { kind: 'image', src: 'data:,', width: 900, height: 900 } : given.answer();
  const { client } = await openTestClient(host, createManualClock());
  const screen = (isOpen: boolean) => (
    <TambClientProvider client={client}>
      <ToastProvider>
        <MediaImageView source={source} sizePx={64} />
        <Lightbox
          isEmbedded
          isOpen={isOpen}
          sources={[source]}
          downloadNames={['bay.jpg']}
          onClose={() => {}}
        />
        {isOpen && <LargeStatus />}
      </ToastProvider>
    </TambClientProvider>
  );
  const { render } = await mount(screen(false));
  await expect.poll(() => document.querySelector('img')).not.toBeNull();
  await render(screen(true));
  await expect.poll(() => document.body.textContent).toContain(given.large);
  expect(document.querySelector('[role="img"][aria-label="bay.jpg"]') !== null).toBe(given.isShown);
});
