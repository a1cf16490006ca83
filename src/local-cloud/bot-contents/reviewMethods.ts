import type { HandlerContext } from '@connectrpc/connect';
import {
  MemoriesAndFilesMethods,
  OrvoBotTeamReviewDecision as Decision,
  OrvoBotTeamReviewItemStatus as Status,
  OrvoBotTeamReviewMemoryAction as MemoryAction,
  OrvoBotTeamReviewSkillAction as SkillAction,
} from '../../proto/duzaziru/v1/memories_and_files_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { Refused } from '../world/refused.ts';
import { keptOfBot, requireIn } from './keptOfBot.ts';

const FACT = 'The team plans its week on Monday mornings.';

/** What every Bot here wants to keep. */
const PROPOSALS = [
  {
    itemId: 'review-memory',
    summary: 'Remember when the team plans its week',
    change: { case: 'memory', value: { action: MemoryAction.WRITE, memoryType: 'fact', text: FACT } },
  },
  {
    itemId: 'review-skill',
    summary: 'Add the skill “weekly-report”',
    change: {
      case: 'skill',
      value: {
        action: SkillAction.ADD,
        name: 'weekly-report',
        content: 'List what was finished, then what is stuck.',
      },
    },
  },
] as const;

const decisionsOf = (context: HandlerContext, agentId: string) =>
  keptOfBot<Record<string, { status: Status; atMs: number }>>(
    context,
    agentId,
    'review decisions',
    () => ({}),
  );

function itemsOf(context: HandlerContext, agentId: string) {
  const account = callerOf(context);
  const userId = BigInt(account.identity.userId);
  return PROPOSALS.map(({ itemId, ...change }) => {
    const decision = decisionsOf(context, agentId)[itemId];
    return {
      itemId,
      change,
      status: decision?.status ?? Status.PENDING,
      proposedByUserId: userId,
      createdAtMs: BigInt(account.bots.require(agentId).createdAtMs),
      reviewedByUserId: decision ? userId : 0n,
      reviewedAtMs: BigInt(decision?.atMs ?? 0),
    };
  });
}

export const reviewMethods = ({ clock }: CloudParts) =>
  backendMethods('OrvoBotService', MemoriesAndFilesMethods, {
    listOrvoBotTeamReviewItems: ({ agentId, statuses, limit }, context) => ({
      items: itemsOf(context, agentId)
        .filter(({ status }) => statuses.length === 0 || statuses.includes(status))
        .slice(0, limit || undefined),
    }),
    resolveOrvoBotTeamReviewItem({ agentId, itemId, decision }, context) {
      const read = () => requireIn(itemsOf(context, agentId), (item) => item.itemId === itemId);
      if (read().status !== Status.PENDING) throw new Refused('conflict', 'That has been reviewed already.');
      const status = decision === Decision.APPROVE ? Status.APPROVED : Status.REJECTED;
      decisionsOf(context, agentId)[itemId] = { status, atMs: clock.now() };
      return { item: read() };
    },
    summarizeOrvoBotTeamReviewItems: ({ itemIds }) => ({
      summary: PROPOSALS.flatMap(({ itemId, summary }) =>
        itemIds.includes(itemId) ? [`${summary}.`] : [],
      ).join(' '),
    }),
    getOrvoBotTeamContextSummary({ agentId }, context) {
      const decision = decisionsOf(context, agentId)['review-memory'];
      if (decision?.status !== Status.APPROVED) return {};
      const atMs = BigInt(decision.atMs);
      const learned = [{ factId: 'fact-1', text: FACT, learnedAtMs: atMs }];
      return { summary: { prose: FACT, generatedAtMs: atMs }, learned, memoryCount: learned.length };
    },
  });
