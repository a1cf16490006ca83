import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { refuseSecondPresses } from '../../platform/stray-input/secondPress.ts';
import { ComputerFailureDialog } from './dialogs.tsx';

test('a press just after the failure dialog appears doesn’t reset the computer again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(refuseSecondPresses());
  const onRetry = vi.fn();
  await mount(<ComputerFailureDialog open kind="reset" canRetry onRetry={onRetry} onDismiss={() => {}} />);
  const press = () => {
    const button = [...document.querySelectorAll('button')].find((one) => one.textContent === 'Reset again')!;
    for (const type of ['pointerdown', 'click'])
      button.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 }));
  };
  press();
  expect(onRetry).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1600);
  press();
  expect(onRetry).toHaveBeenCalledOnce();
});
