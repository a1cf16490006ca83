import { expect, test } from 'vitest';
import type { AccountCta } from '../../contracts/host/usage.ts';
import { texts as activeTexts } from '../platform/messages/activeCatalog.ts';
import type { UsageAction } from '../../foundation/model/accounts/usageAction.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import { bonfireRefusalNotice } from './referral/refusalNotice.ts';
import { daysLeftAtPace } from './warning/resetsIn.ts';
import { seatOfferOf } from './warning/seatOffer.ts';
import { weeklyUsageBanner } from './warning/weeklyUsageBanner.ts';

const texts = activeTexts.get();
const noon = new Date(2026, 4, 5, 12).getTime();

test.each([
  ['a short wait', noon + 40_000, false, 'You can send the next invite in less than a minute.'],
  ['later today', noon + 3 * HOUR_MS, true, 'You can send the next one at 3:00 PM.'],
  ['tomorrow', noon + 21.5 * HOUR_MS, true, 'You can send the next one on May 6 at 9:30 AM.'],
  ['a time that has passed', noon - 1, true, 'You can send the next one later.'],
  ['no time', null, true, 'You can send the next one later.'],
])('too many invites: %s', (_, retryAfterMs, blocksSend, description) =>
  expect(bonfireRefusalNotice(texts, { kind: 'rate-limited', retryAfterMs }, noon)).toMatchObject({
    blocksSend,
    description: expect.stringMatching(description.replaceAll(' PM', '\\sPM').replaceAll(' AM', '\\sAM')),
  }),
);

const credits: UsageAction = { kind: 'open-buy-credits', label: 'Buy credits', entrypoint: null };
const upgrade: UsageAction = { kind: 'open-url', label: 'Upgrade', url: 'https://plans.test' };
test.each([
  ['below 90%, the pace', 89, null, false, 'At this pace, it lasts about 2 more days.', ['Get more usage']],
  ['from 90% on, the reset', 90, null, true, 'Resets Monday', ['Refer a friend', 'Get more usage']],
  ['credits from 90% on', 90, [credits, upgrade], false, 'Resets Monday', ['Buy credits', 'Upgrade']],
  ['no credits before', 75, [credits, upgrade], false, /2 more days/, ['Upgrade']],
  ['nothing to buy', 90, [], false, 'Resets Monday', []],
])('weekly warning: %s', (_, thresholdPercent, unifiedUpsellActions, offersReferral, body, labels) => {
  const banner = weeklyUsageBanner(texts, {
    state: { thresholdPercent },
    unifiedUpsellActions,
    resetsIn: 'Resets Monday',
    daysLeft: 2,
    offersReferral,
  });
  expect(banner.title).toBe(`You've used ${thresholdPercent}% of this week's usage`);
  expect(banner.body).toMatch(body);
  expect(banner.actions?.map((action) => 'label' in action && action.label)).toEqual(labels);
});

test('the days left at this pace are shown only if the usage would run out before the reset', () => {
  const days = (count: number) => noon + count * 24 * HOUR_MS;
  expect(daysLeftAtPace(75, days(4), noon)).toBe(1);
  expect(daysLeftAtPace(75, days(1), noon)).toBeNull();
  expect(daysLeftAtPace(75, null, noon)).toBeNull();
});

const ctaOf = (kind: string, disabled = false): AccountCta => ({
  label: kind,
  kind,
  disabled,
  supportingText: null,
  action: {
    kind: 'dashboard-action',
    action: 'request-premium-seat',
    args: { seat: '3' },
    successMessage: null,
  },
});
test.each([
  ['nothing known', undefined, false, 'unknown'],
  ['asked before anything is known', undefined, true, 'sent'],
  [
    'a seat of their own to take',
    [ctaOf('request-premium-seat'), ctaOf('upgrade-to-premium-seat')],
    true,
    'own-seat',
  ],
  [
    'a request to make',
    [ctaOf('upgrade-to-premium-seat', true), ctaOf('request-premium-seat')],
    false,
    'request',
  ],
  ['a request that was made elsewhere', [ctaOf('request-premium-seat', true)], false, 'sent'],
  ['nothing on offer', [ctaOf('max')], false, 'none'],
])('the seat offer for a team member: %s', (_, ctas, isRequestSent, kind) => {
  const offer = seatOfferOf(ctas, isRequestSent);
  expect(offer.kind).toBe(kind);
  if (offer.kind === 'request')
    expect(offer.cta.action).toMatchObject({ args: { seat: '3', requestOrigin: 'usage-warning' } });
});
