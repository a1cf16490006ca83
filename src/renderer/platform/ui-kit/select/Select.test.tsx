import { act } from 'react';
import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Select } from './Select.tsx';

const options = [
  { value: 'ask', label: 'Ask every time', description: 'Before each command' },
  { value: 'never', label: 'Never' },
];

test('the trigger shows what is chosen, and the list has a name in any case', async () => {
  const { container } = await mount(<Select.Root options={options} placeholder="Permission" defaultOpen />);
  const trigger = container.querySelector('button')!;
  expect(trigger.textContent).toBe('Permission');
  expect(document.querySelector('[role="listbox"]')!.getAttribute('aria-label')).toBe('Select an option');

  const [ask] = document.querySelectorAll<HTMLElement>('[role="option"]');
  const textOf = (attribute: string) => document.getElementById(ask!.getAttribute(attribute)!)?.textContent;
  expect([textOf('aria-labelledby'), textOf('aria-describedby')]).toEqual([
    'Ask every time',
    'Before each command',
  ]);
  await act(async () => ask!.click());
  expect(trigger.textContent).toBe('Ask every time');
});
