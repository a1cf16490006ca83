import type { Texts } from '../../../../foundation/messages/texts.ts';
import { text } from '../messages.ts';
import { additionalUsageBlock, keepGoingHint } from './additionalUsage.ts';
import { type AdditionalUsageBlock, USAGE_SECTIONS, type UsageBlock, type UsageSection } from './blocks.ts';
import type { UsageFacts, UsagePaneState } from './facts.ts';
import { type IncludedUsage, includedUsageMeter, isFull } from './meters.ts';
import { myPlanBlocksOf, unifyBannerHref } from './planBlocks.ts';

export interface UsageSections {
  /** Where the user can join their plans. */
  unifyBannerHref: string | null;
  sections: readonly UsageSection[];
}

export function usageSectionsOf(texts: Texts, state: UsagePaneState): UsageSections {
  switch (state.kind) {
    case 'pending':
      return inOrder(null, {
        'my-plan': [{ kind: 'placeholder', shape: 'rows' }],
        'usage-limits': [{ kind: 'placeholder', shape: 'meter' }],
        'orvo-bot-usage': [{ kind: 'placeholder', shape: 'rows' }],
      });
    case 'saved-weekly': {
      const { percentUsed: percent, nextResetMs, hasNonZeroIncludedLimit } = state.usage;
      const usage = { percent, nextResetMs, hasNonZeroIncludedLimit };
      return inOrder(null, { 'usage-limits': [usageMeterBlock(texts, usage, state.nowMs, null)] });
    }
    case 'ready':
      return readySections(texts, state.facts);
  }
}

function readySections(texts: Texts, facts: UsageFacts): UsageSections {
  const { summary } = facts;
  const { enterpriseTeamId: teamId, tambUsagePercent } = summary;
  if (teamId !== null)
    return inOrder(null, {
      'my-plan': [{ kind: 'enterprise-plan' }],
      'usage-limits': [{ kind: 'spend-limit', teamId }],
      'orvo-bot-usage': [
        { kind: 'orvo-bot-chart', teamId, emptyWindow: 'billing-period', meterPercent: null },
      ],
    });
  const additional = additionalUsageBlock(texts, facts);
  return inOrder(unifyBannerHref(summary), {
    'my-plan': myPlanBlocksOf(texts, facts, additional),
    'usage-limits': [usageLimitsBlock(texts, facts, additional)],
    'orvo-bot-usage': [
      {
        kind: 'orvo-bot-chart',
        teamId: null,
        emptyWindow: tambUsagePercent === null ? 'billing-period' : 'week',
        meterPercent: tambUsagePercent,
      },
    ],
    'additional-usage': additional ? [additional] : [],
    'usage-resets': resetsBlocks(facts),
  });
}

const inOrder = (
  href: string | null,
  blocks: Partial<Record<UsageSection['id'], readonly UsageBlock[]>>,
): UsageSections => ({
  unifyBannerHref: href,
  sections: USAGE_SECTIONS.map((id) => ({ id, blocks: blocks[id] ?? [] })).filter(
    (section) => section.blocks.length > 0,
  ),
});

const usageMeterBlock = (
  texts: Texts,
  usage: IncludedUsage,
  nowMs: number,
  keepGoing: string | null,
): UsageBlock => ({
  kind: 'usage-meter',
  title: texts.say(text.weeklyLimit),
  meter: includedUsageMeter(texts, usage, nowMs),
  keepGoing,
});

function usageLimitsBlock(
  texts: Texts,
  facts: UsageFacts,
  additional: AdditionalUsageBlock | null,
): UsageBlock {
  const { tambUsagePercent: percent, tambUsageResetTimestampMs: nextResetMs } = facts.summary;
  const { hasNonZeroIncludedLimit } = facts.summary;
  if (!hasNonZeroIncludedLimit && percent === null) return { kind: 'no-allowance' };
  const keepGoing = isFull(percent) ? keepGoingHint(texts, facts, additional) : null;
  return usageMeterBlock(texts, { percent, nextResetMs, hasNonZeroIncludedLimit }, facts.nowMs, keepGoing);
}

/** An account without resets can earn one. After the last one was used, what came of it stays in sight. */
function resetsBlocks({ resets }: UsageFacts): UsageBlock[] {
  if (resets.isOffered && (resets.availableCount > 0 || resets.notice)) return [{ kind: 'resets' }];
  return resets.isReferralOffered ? [{ kind: 'referral' }] : [];
}
