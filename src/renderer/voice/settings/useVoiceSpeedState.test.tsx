import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { useVoiceSpeedState } from './useVoiceSpeedState.ts';
import { VoiceSpeedRow } from './VoicePicker.tsx';

test('Escape cancels dragging the speed, even if it also moves the focus off the slider', async () => {
  const { client } = await openTestClient(createTestHost(), realClock);
  const saveSpeed = vi.fn(async () => {});
  const agent = { id: 'wren', name: 'Wren', voiceSpeed: 1 } as Parameters<typeof useVoiceSpeedState>[0];
  function Panel() {
    const speed = useVoiceSpeedState(agent, { saveSpeed });
    return (
      <div
        role="presentation"
        onKeyDown={({ currentTarget }) => currentTarget.querySelector('button')?.focus()}
      >
        <VoiceSpeedRow speed={speed} />
        <button type="button" />
      </div>
    );
  }
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Panel />
    </TambClientProvider>,
  );
  const slider = container.querySelector('input')!;
  const drag = () =>
    act(async () => {
      slider.focus();
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(slider, '5');
      slider.dispatchEvent(new Event('input', { bubbles: true }));
    });
  await drag();
  await act(async () => slider.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect([saveSpeed.mock.calls, slider.value]).toEqual([[], '2']);
  await drag();
  await act(async () => slider.blur());
  expect(saveSpeed).toHaveBeenCalledOnce();
});
