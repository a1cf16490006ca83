import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../foundation/page/testing/typeInto.ts';
import { AddPeopleMenu } from './addMenus.tsx';

const members = ['Ines', 'Alex', 'Tomas Lind', 'Alexander'].map((displayName, userId) => ({
  userId,
  displayName,
  email: `${userId}@a.test`,
  isViewer: false,
}));

test.each([
  ['in', ['Ines', 'Tomas Lind'], []],
  ['alex', ['Alex', 'Alexander'], []],
  ['lind', ['Tomas Lind'], [2]],
])('with Ines and Alex in the group, “%s” finds %j, and Enter adds %j', async (query, found, added) => {
  const add = vi.fn();
  await mount(
    <AddPeopleMenu
      candidates={members.slice(2)}
      present={members.slice(0, 2)}
      onAdd={add}
      trigger={<button type="button">Add</button>}
    />,
  );
  await act(async () => document.querySelector('button')!.click());
  await act(() => import('../search-menus/liveSearchMenus.tsx'));
  const field = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('[role="combobox"]'));
  await typeInto(field, query);
  const rows = [...document.querySelectorAll('[role="option"]')];
  expect(rows.map((row) => row.textContent)).toEqual(found.map((name) => expect.stringContaining(name)));
  await act(
    async () => void field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })),
  );
  expect(add.mock.calls.flat()).toEqual(added);
});
