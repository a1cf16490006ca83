import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { NumberFlow } from './NumberFlow.tsx';

test('new digits and separators fade in once while a number rolls', async () => {
  const rolls: Partial<Animation>[] = [];
  // The tests' document can't run animations.
  vi.spyOn(Element.prototype, 'animate').mockImplementation(() => {
    const roll = { cancel() {}, pause() {}, effect: null, onfinish: null };
    rolls.push(roll);
    return roll as unknown as Animation;
  });

  const amount = (value: number, animated: boolean) => (
    <NumberFlow value={value} locales="en" animated={animated} />
  );
  const { container, render } = await mount(amount(25, false));
  const fading = () => [...container.querySelectorAll('[data-entering]')];
  await render(amount(725, false));
  await render(amount(1725, true));
  const entered = fading();
  expect(entered.map(({ textContent }) => textContent?.at(0))).toEqual(['1', ',']);
  await act(async () =>
    rolls.forEach((roll) => roll.onfinish?.call(roll as Animation, new Event('finish') as never)),
  );
  expect(container.querySelector('.zellds-number-strip')).toBeNull();
  expect(fading()).toEqual(entered);
});
