import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { BotPicker } from './BotPicker.tsx';
import { galleryAgent } from './galleryAgent.ts';

test.each(['Juniper', 'Wren', 'nobody'])('picking %s for a task leads back to its text', async (name) => {
  // The list goes on fading out.
  vi.spyOn(Element.prototype, 'getAnimations').mockReturnValue([
    { finished: new Promise(() => {}) } as unknown as Animation,
  ]);
  const bots = ['Wren', 'Juniper'].map((one) => galleryAgent(one));
  const onPickBot = vi.fn();
  const task = document.createElement('textarea');
  const { container } = await mount(
    <BotPicker target={{ bots, bot: bots[0]!, onPickBot }} onDone={() => task.focus()} />,
  );
  container.append(task);
  await act(async () => container.querySelector('button')!.click());
  const options = [...document.querySelectorAll<HTMLElement>('[role="option"]')];
  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  await act(async () => options[0]!.focus());
  const picked = options.find(({ textContent }) => textContent === name);
  await act(async () => (picked ? picked.click() : void options[0]!.dispatchEvent(escape)));
  expect(document.activeElement).toBe(task);
  expect(onPickBot.mock.calls).toEqual(name === 'Juniper' ? [[bots[1]!.id]] : []);
});
