import { expect, test } from 'vitest';
import { type LinkState, nextLinkState, QUALITY, UNMEASURED_LINK } from './pictureQuality.ts';

test('a slow link lowers the quality, and each drop keeps it low for longer', () => {
  let link: LinkState = UNMEASURED_LINK;
  let now = 0;
  const secondsUntil = (quality: number, mbps: number) => {
    const from = now;
    while (link.quality !== quality) link = nextLinkState(link, mbps, (now += 1000));
    return (now - from) / 1000;
  };
  const holds = Array.from({ length: 7 }, () => {
    // However fast the link was before.
    expect(secondsUntil(QUALITY.low, 1)).toBeLessThan(10);
    return secondsUntil(QUALITY.high, 1000);
  });
  expect(holds).toEqual([5, 10, 20, 40, 80, 120, 120]);
});
