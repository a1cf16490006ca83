import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { ListCard } from './ListCard.tsx';

test('a removed item keeps its place until it has faded out', async () => {
  const fading = Promise.withResolvers<void>();
  const animation = { finished: fading.promise } as unknown as Animation;
  const list = (...names: string[]) => (
    <ListCard layout="pieces">
      {names.map((name) => (
        <li key={name[0]}>{name}</li>
      ))}
    </ListCard>
  );
  const { container, render } = await mount(list('a', 'b', 'c'));
  await render(list('a', 'b, renamed', 'c'));
  const items = () =>
    [...container.querySelectorAll('li')].map(
      (item) => item.textContent + ('leaving' in item.dataset ? '-' : ''),
    );
  for (const item of container.querySelectorAll('li')) item.getAnimations = () => [animation];
  await render(list('a', 'c', 'd'));
  expect(items()).toEqual(['a', 'b, renamed-', 'c', 'd']);
  await act(async () => fading.resolve());
  expect(items()).toEqual(['a', 'c', 'd']);
});
