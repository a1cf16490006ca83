import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Checkbox, CheckboxVisual } from './Checkbox.tsx';

test('a checkbox and its non-interactive picture show the same marks', async () => {
  const { container } = await mount(
    <>
      <Checkbox checked={false} aria-label="One" />
      <CheckboxVisual checked={false} />
      <Checkbox checked indeterminate aria-label="Some" />
      <CheckboxVisual checked indeterminate />
    </>,
  );
  const marks = [...container.querySelectorAll<HTMLElement>('.ui-checkbox')].map((box) => [
    'checked' in box.dataset || 'indeterminate' in box.dataset,
    box.querySelector('svg')!.dataset['iconName'],
  ]);
  expect(marks).toEqual([
    [false, 'check'],
    [false, 'check'],
    [true, 'minus'],
    [true, 'minus'],
  ]);
});
