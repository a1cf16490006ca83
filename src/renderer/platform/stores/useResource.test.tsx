import { act, Suspense } from 'react';
import { expect, test } from 'vitest';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { mount } from './testing/mount.ts';
import { useResource } from './useResource.ts';

test('a component waits for the first settled state, and keeps it while the resource loads again', async () => {
  let read = Promise.withResolvers<string>();
  const resource = createResource({ read: () => read.promise });
  const textOf = (state: ReadState<string>) => (state.status === 'ready' ? state.value : state.status);
  let drawn = 0;
  const View = () => {
    drawn++;
    return <i>{useResource(resource, textOf)}</i>;
  };
  const answer = async (value: string) => {
    await act(async () => read.resolve(value));
    read = Promise.withResolvers();
  };

  const { container } = await mount(
    <Suspense fallback="…">
      <View />
    </Suspense>,
  );
  expect(container.textContent).toBe('…');
  await answer('a');
  expect(container.textContent).toBe('a');

  drawn = 0;
  await act(async () => void resource.refresh());
  expect([container.textContent, drawn]).toEqual(['a', 0]);
  await answer('b');
  expect(container.textContent).toBe('b');

  await act(async () => resource.reset());
  expect(container.querySelector('i')?.style.display).toBe('none');
  await answer('c');
  expect(container.textContent).toBe('c');
});
