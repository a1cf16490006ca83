import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { mount } from '../../foundation/page/testing/mount.ts';
import { noteBotUpdated } from './botReactions.ts';
import { ReactingBotMark } from './ReactingBotMark.tsx';

test('a Bot’s mark reacts to each of its changes once, also to one made while it was hidden', async () => {
  const poke = vi.fn();
  const markRef = {
    get current() {
      return { poke } as unknown as MascotEngine;
    },
    set current(_) {},
  };
  const mark = (key: string) => (
    <ReactingBotMark
      key={key}
      agent={{ id: 'otis' }}
      character={{ shape: 'star', color: 'red' }}
      markRef={markRef}
      sizePx={88}
    />
  );
  const { render } = await mount(mark('first'));
  await act(async () => noteBotUpdated('juniper'));
  expect(poke).not.toHaveBeenCalled();
  await act(async () => noteBotUpdated('otis'));
  await render(mark('shown again'));
  expect(poke.mock.calls).toEqual([['spin', { turns: 2 }], ['bounce']]);

  await render(<></>);
  noteBotUpdated('otis');
  await render(mark('after a change'));
  expect(poke).toHaveBeenCalledTimes(4);
});
