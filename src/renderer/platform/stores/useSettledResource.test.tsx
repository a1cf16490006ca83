import { act, Suspense } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { useSettledResource } from './useSettledResource.ts';

test('a component waits for the first value, keeps it while another is read, and waits again after a reset', async () => {
  const reads: PromiseWithResolvers<{ name: string; unread: number }>[] = [];
  const resource = createResource({
    read() {
      const read = Promise.withResolvers<{ name: string; unread: number }>();
      reads.push(read);
      return read.promise;
    },
  });
  let drawn = 0;
  const Name = () => {
    const name = useSettledResource(resource, (state) => shownValue(state)?.name);
    drawn++;
    return name;
  };
  const { container } = await mount(
    <Suspense fallback="…">
      <Name />
    </Suspense>,
  );
  const settle = (name: string, unread = 0) => act(async () => reads.at(-1)!.resolve({ name, unread }));
  const shown = () => [...container.childNodes].filter((node) => node.textContent).at(-1)?.textContent;
  expect([shown(), reads.length]).toEqual(['…', 1]);
  await settle('Ada');
  expect(shown()).toBe('Ada');

  const drawnBefore = drawn;
  await act(async () => void resource.refresh());
  expect(shown()).toBe('Ada');
  await settle('Ada', 5);
  expect(drawn).toBe(drawnBefore);
  await act(async () => void resource.refresh());
  await settle('Bo');
  expect(shown()).toBe('Bo');

  await act(async () => resource.reset());
  expect(shown()).toBe('…');
  await settle('Cy');
  expect(shown()).toBe('Cy');
});

test('a resource disposed before its first value throws an error that says so', async () => {
  const resource = createResource({ name: 'usage', read: async () => 1 });
  resource.dispose();
  const View = () => <>{useSettledResource(resource, (state) => state.status)}</>;
  await expect(mount(<View />)).rejects.toThrow('The store "usage" was released');
});
