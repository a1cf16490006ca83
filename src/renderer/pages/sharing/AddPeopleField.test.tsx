import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { AddPeopleField } from './AddPeopleField.tsx';

test('Enter lets in only somebody who was searched for, or walked to', async () => {
  const added: unknown[] = [];
  const candidates = ['Rhys', 'Ines'].map((name, userId) => ({
    principal: { kind: 'user' as const, userId },
    name,
    detail: '',
  }));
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

  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'ine');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await press('Enter');
  expect(added).toEqual(candidates.map(({ principal }) => principal));
});
