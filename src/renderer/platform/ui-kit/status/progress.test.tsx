import { expect, test } from 'vitest';
import { mount } from '../../stores/testing/mount.ts';
import { ProgressPie } from './ProgressPie.tsx';
import { ProgressRing } from './ProgressRing.tsx';

test.each([
  [-1, '0', 1, undefined],
  [0.426, '43', 1, '0'],
  [0.5, '50', 1, '0'],
  [0.75, '75', 1, '1'],
  [1.2, '100', 2, undefined],
])('a pie of %d', async (value, spoken, circles, largeArc) => {
  const { container } = await mount(<ProgressPie value={value} aria-label="Upload" />);
  expect(container.querySelector('[role="progressbar"]')!.getAttribute('aria-valuenow')).toBe(spoken);
  expect(container.querySelectorAll('circle')).toHaveLength(circles);
  expect(
    container
      .querySelector('path')
      ?.getAttribute('d')
      ?.match(/A\S+ \S+ 0 (\d)/)?.[1],
  ).toBe(largeArc);
});

test('nobody hears a number that nobody knows, nor a ring that is there to be seen', async () => {
  const { container, render } = await mount(<ProgressRing indeterminate aria-label="Busy" />);
  const ring = container.querySelector('[role="progressbar"]')!;
  expect([ring.getAttribute('aria-valuenow'), ring.getAttribute('aria-busy')]).toEqual([null, 'true']);
  await render(<ProgressRing decorative value={0.5} locale="en" />);
  expect(container.querySelector('[role]')).toBeNull();
  expect(container.querySelector('.ui-progress-ring')!.getAttribute('aria-hidden')).toBe('true');
});
