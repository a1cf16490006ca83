import { expect, onTestFinished, test } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import { noteClockLead } from '../../platform/timing/serviceClock.ts';
import { ResendButton } from './countdowns.tsx';

test('a computer clock that is hours behind doesn’t delay sending another code', async () => {
  noteClockLead(-5 * HOUR_MS);
  onTestFinished(() => noteClockLead(0));
  const resendAfterMs = Date.now() + 5 * HOUR_MS + 30_000;
  const { container } = await mount(
    <ResendButton resendAfterMs={resendAfterMs} isPending={false} isNewCode={false} onSend={() => {}} />,
  );
  expect(container.textContent).toMatch(/\b(29|30)\b/);
});
