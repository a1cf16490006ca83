import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { PageRunShield } from './PageRunShield.tsx';

test.each([
  ['leaving the card', true, ['card']],
  ['leaving the shield and a click on it', false, ['shield', 'click']],
])('the page below can be used again after %s', async (_, hasCard, expected) => {
  const onRelease = vi.fn();
  const { container } = await mount(
    <div {...(hasCard && { 'data-page-automation-run-card': '' })}>
      <PageRunShield footprint={{ widthPx: 9, heightPx: 9 }} layout="card" onRelease={onRelease} />
    </div>,
  );
  const shield = container.querySelector('[data-page-automation-run-shield]')!;
  const tries = {
    shield: () => shield.dispatchEvent(new PointerEvent('pointerleave')),
    click: () => shield.dispatchEvent(new MouseEvent('click')),
    card: () => container.querySelector('div')!.dispatchEvent(new PointerEvent('pointerleave')),
  };
  const releasing = Object.entries(tries).filter(([, act]) => {
    onRelease.mockClear();
    act();
    return onRelease.mock.calls.length > 0;
  });
  expect(releasing.map(([name]) => name)).toEqual(expected);
});
