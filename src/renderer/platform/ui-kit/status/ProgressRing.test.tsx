import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { ProgressRing } from './ProgressRing.tsx';

test('screen readers get no value for unknown progress, and no decorative ring', async () => {
  const { container, render } = await mount(<ProgressRing indeterminate aria-label="Busy" />);
  const ring = container.querySelector('[role="progressbar"]')!;
  expect([ring.getAttribute('aria-valuenow'), ring.getAttribute('aria-busy')]).toEqual([null, 'true']);
  await render(<ProgressRing decorative value={0.5} locale="en" />);
  expect(container.querySelector('[role]')).toBeNull();
  expect(container.querySelector('.ui-progress-ring')!.getAttribute('aria-hidden')).toBe('true');
});
