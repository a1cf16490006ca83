import { act, createRef } from 'react';
import { expect, test, vi } from 'vitest';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { mount } from '../platform/stores/testing/mount.ts';
import { noteBotUpdated } from './botReactions.ts';
import { ReactingBotMark } from './ReactingBotMark.tsx';

test('a Bot is glad about each change that it is seen with, and about no other', async () => {
  const engine = createRef<MascotEngine>();
  const mark = (id: string) => (
    <ReactingBotMark
      key={id}
      agent={{ id }}
      character={{ shape: 'star', color: 'red' }}
      markRef={engine}
      sizePx={88}
    />
  );
  noteBotUpdated('otis');
  const { render } = await mount(mark('otis'));
  const poke = vi.spyOn(engine.current!, 'poke');
  await act(async () => noteBotUpdated('juniper'));
  expect(poke).not.toHaveBeenCalled();
  await act(async () => noteBotUpdated('otis'));
  await render(mark('otis'));
  expect(poke.mock.calls).toEqual([['spin', { turns: 2 }], ['bounce']]);
});
