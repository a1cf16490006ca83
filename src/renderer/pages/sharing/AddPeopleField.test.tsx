import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { typeInto } from '../../../foundation/page/testing/typeInto.ts';
import { AddPeopleField } from './AddPeopleField.tsx';

const candidates = ['Rhys', 'Ines'].map((name, userId) => ({
  principal: { kind: 'user' as const, userId },
  name,
  detail: '',
}));

test('Enter adds only a person found by typing or selected with the arrow keys', async () => {
  const added: unknown[] = [];
  const { container } = await mount(
    <AddPeopleField candidates={candidates} isBusy={false} onAdd={(principal) => added.push(principal)} />,
  );
  const field = container.querySelector('input')!;
  const press = (key: string) =>
    act(async () => field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  await act(async () => field.click());
  await press('Enter');
  expect(added).toEqual([]);
  await press('ArrowDown');
  await press('Enter');
  expect(added).toEqual([candidates[0]!.principal]);

  await typeInto(field, 'ine');
  await press('Enter');
  expect(added).toEqual(candidates.map(({ principal }) => principal));
});

test('a person no longer offered keeps their row while the list is open, and a press there adds nobody', async () => {
  const added: unknown[] = [];
  const offering = (offered: typeof candidates) => (
    <AddPeopleField candidates={offered} isBusy={false} onAdd={(principal) => added.push(principal)} />
  );
  const { container, render } = await mount(offering(candidates));
  const field = container.querySelector('input')!;
  const first = () => container.querySelector('[role="option"] bdi')?.textContent;
  field.focus();
  await act(async () => field.click());
  await render(offering(candidates.slice(1)));
  expect(first()).toBe('Rhys');
  await act(async () => container.querySelector<HTMLElement>('[role="option"]')!.click());
  expect(added).toEqual([]);
  await act(async () => field.click());
  expect(first()).toBe('Ines');
});
