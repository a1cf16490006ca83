import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { useTryOn } from './useTryOn.ts';

const productKey = {
  agentId: 'wren',
  sessionId: '',
  entryId: 'e',
  entryTimestampMs: 1,
  cardIndex: 0,
  productIndex: 0,
  productId: 'coat',
};
const selection = { Colour: 'Blue' };

test('a look that is wanted before the earlier ones have come is made once they have', async () => {
  const host = createTestHost();
  const earlier = Promise.withResolvers<object[]>();
  const imageOf = (id: string) => ({ id, productId: 'coat', variantOptions: selection, imageUrl: id });
  const generate = vi.fn(() => ({ status: 'generated', image: imageOf('new') }));
  Object.assign(host.handlers, {
    listOrvoBotTryOnImages: () => earlier.promise,
    getOrvoBotUserProfile: () => ({ selfie: { imageUrl: 'me', version: '1' } }),
  });
  host.coordinatorOf('ada').answers.generateTryOnImage = generate;
  const { client } = await openTestClient(host, realClock);
  const onMade = vi.fn();
  function TryOn() {
    const tryOn = useTryOn({ productKey, selection, onMade });
    return <button type="button" disabled={tryOn?.isBusy} onClick={() => tryOn?.press(null)} />;
  }
  const { container } = await mount(
    <TambClientProvider client={client}>
      <TryOn />
    </TambClientProvider>,
  );
  const button = container.querySelector('button')!;
  await act(async () => button.click());
  expect(button.disabled).toBe(true);
  expect(generate).not.toHaveBeenCalled();
  await act(async () => earlier.resolve([imageOf('old')]));
  await vi.waitFor(() => expect(onMade).toHaveBeenCalledExactlyOnceWith('new'));
  expect(generate).toHaveBeenCalledOnce();
  await expect.poll(() => button.disabled).toBe(false);
});
