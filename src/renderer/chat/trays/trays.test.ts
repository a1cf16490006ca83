import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { TurnDenial, TurnFailureRecord } from '../../../contracts/coordinator/turnFailureRecord.ts';
import { texts as activeTexts } from '../../platform/messages/activeCatalog.ts';
import { blockedEntries, blockedMessageText } from './blockedMessageText.ts';
import { failureTrayBanner } from './failureTrayBanner.ts';
import type { TrayBannerModel } from './trayActions.ts';
import { trayFromTurnFailure } from './turnFailureTray.ts';
import { type UsageBannerContext, usageLimitBanner } from './usageLimitBanner.ts';
import { usageLimitCard, type UsageReading } from './usageLimitCard.ts';

const texts = activeTexts.get();
const upgradeStateOf = () => ({ isPending: false, notice: null });
const labelsOf = ({ actions = [] }: TrayBannerModel) =>
  actions.map((action) => (action.kind === 'note' ? action.text : action.label));

const trayOf = (failure: Partial<TurnFailureRecord>, isTeammateBot = false, rollsBackAnother = false) =>
  trayFromTurnFailure(
    texts,
    { agentId: 'a', sessionId: 's', turnId: 't', summary: 'No.', failedAtMs: 1, code: 'unknown', ...failure },
    { isTeammateBot, canStartFresh: true, sessionId: 's', rollsBackAnother },
  );

const limit: Partial<TurnFailureRecord> = {
  code: 'usage_limit',
  account: 'owner',
  denial: {
    detail: 'Used up.',
    actions: [
      { kind: 'open-buy-credits', label: 'Buy credits', entrypoint: null },
      { kind: 'switch-model' },
      { kind: 'upgradeChoice', url: 'https://plans.example' },
    ],
  },
};

const blocked: Partial<TurnFailureRecord> = { code: 'provider_content_blocked', canRollBack: true };

test.each<[string, Partial<TurnFailureRecord>, string[], boolean?]>([
  ['a passing failure', { code: 'timeout' }, ['Ask again']],
  ['a refusal that would repeat', { code: 'inference_hook_blocked' }, []],
  ['blocked content', { code: 'provider_content_blocked' }, ['Reset']],
  ['blocked content that can go', blocked, ['Edit', 'Reset']],
  ['blocked content, while another chat’s prompt would go', blocked, ['Reset'], true],
  ['offers', { ...limit, code: 'unknown' }, ['Upgrade', 'Buy credits']],
])('buttons for %s', (_, failure, labels, rollsBackAnother) => {
  const context = {
    repeats: 1,
    agentId: 'a',
    conversationAction: null,
    upgradeStateOf,
    isPromptUnanswered: true,
  };
  const tray = trayOf(failure, false, rollsBackAnother);
  expect(labelsOf(failureTrayBanner(texts, { ...context, tray }))).toEqual(labels);
});

test('nobody is asked to pay when a teammate’s limit is reached', () => {
  const tray = trayOf(limit, true);
  expect(tray.actions).toBeUndefined();
  expect(tray.detail).toContain('owner');
});

const spent = { percentUsed: 100, nextResetMs: 3 * 3_600_000, hasNonZeroIncludedLimit: true };
const bankedReset = {
  canRedeem: true,
  actionLabel: 'Use reset',
  isPending: false,
  notice: null,
  readyText: null,
};
const cardOf = (usageLimitKind?: TurnDenial['usageLimitKind'], usage: UsageReading = spent) => {
  const tray = trayOf({ ...limit, denial: { ...limit.denial!, usageLimitKind } });
  return usageLimitCard(texts, tray, usage, { isUnifiedBillingEligible: false });
};

test.each<[string, Partial<UsageBannerContext>, string, string[]]>([
  ['the weekly pool', {}, 'It resets in 3 hours.', ['Increase limits', 'Upgrade', 'Buy credits']],
  [
    'a team’s seat',
    { card: cardOf(undefined, { ...spent, isTeamSeat: true }) },
    'It resets in 3 hours.',
    ['Upgrade', 'Buy credits'],
  ],
  ['the account', { card: cardOf('mivren') }, 'Used up.', ['Upgrade', 'Buy credits']],
  ['a banked reset', { card: cardOf('mivren'), bankedReset }, 'Used up.', ['Buy credits', 'Use reset']],
  [
    'a banked reset and a plan change',
    { card: { ...cardOf('mivren'), offersPlanChange: true }, bankedReset },
    'Use a saved reset to continue now, or upgrade for more.',
    ['Upgrade', 'Use reset'],
  ],
])('the banner of a limit with %s', (_, context, body, labels) => {
  const base = {
    card: cardOf(),
    bankedReset: null,
    offersReferral: false,
    offersTrainingOptIn: true,
    nowMs: 0,
  };
  const banner = usageLimitBanner(texts, { ...base, upgradeStateOf, ...context });
  expect([banner.body, labelsOf(banner)]).toEqual([body, labels]);
});

const said = (seq: number, content: string): TranscriptEntry => ({
  kind: 'message',
  role: 'user',
  id: content,
  seq,
  content,
});
const entries: TranscriptEntry[] = [
  said(1, 'old'),
  { kind: 'send-message', id: 'reply', seq: 2, message: { type: 'text', content: 'reply' } },
  said(3, 'one'),
  { kind: 'notice', id: 'notice', seq: 4, text: 'notice' },
  said(5, 'two'),
];

test.each([
  [undefined, 'one\n\ntwo'],
  [1, 'old\n\none\n\ntwo'],
  [5, 'two'],
  [6, ''],
])('taking back from sequence %s returns only the user’s words', (fromSeq, words) => {
  expect(blockedMessageText(blockedEntries(entries, fromSeq))).toBe(words);
});
