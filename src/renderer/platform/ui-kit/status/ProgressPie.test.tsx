import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { ProgressPie } from './ProgressPie.tsx';

test.each([
  [-1, '0', 1, undefined],
  [0.426, '43', 1, '0'],
  [0.5, '50', 1, '0'],
  [0.75, '75', 1, '1'],
  [1.2, '100', 2, undefined],
])('draws a pie of %d', async (value, spoken, circles, largeArc) => {
  const { container } = await mount(<ProgressPie value={value} aria-label="Upload" />);
  expect(container.querySelector('[role="progressbar"]')!.getAttribute('aria-valuenow')).toBe(spoken);
  expect(container.querySelectorAll('circle')).toHaveLength(circles);
  const wedge = container.querySelector('path')?.getAttribute('d');
  expect(wedge?.match(/A\S+ \S+ 0 (\d)/)?.[1]).toBe(largeArc);
});
