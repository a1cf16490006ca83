import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import type { SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';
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

test('a look requested before the earlier ones load is made once they have, and shown for every size', async () => {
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
  function TryOn({ selection }: { selection: SelectedOptions }) {
    const tryOn = useTryOn({ productKey, selection, onMade });
    return (
      <button type="button" disabled={tryOn?.isBusy} onClick={() => tryOn?.press(null)}>
        {tryOn?.looks.length}
      </button>
    );
  }
  const viewOf = (selection: SelectedOptions) => (
    <TambClientProvider client={client}>
      <TryOn selection={selection} />
    </TambClientProvider>
  );
  const { container, render } = await mount(viewOf(selection));
  const button = container.querySelector('button')!;
  await act(async () => button.click());
  expect(button.disabled).toBe(true);
  expect(generate).not.toHaveBeenCalled();
  await act(async () => earlier.resolve([imageOf('old')]));
  await vi.waitFor(() => expect(onMade).toHaveBeenCalledExactlyOnceWith('new'));
  expect(generate).toHaveBeenCalledOnce();
  await expect.poll(() => button.disabled).toBe(false);
  // A lookup may have added the sizes in the meantime.
  await render(viewOf({ ...selection, Size: 'M' }));
  expect(button.textContent).toBe('2');
  await render(viewOf({ Colour: 'Red', Size: 'M' }));
  expect(button.textContent).toBe('0');
});
