import type { HandlerContext } from '@connectrpc/connect';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import {
  MemoriesAndFilesMethods,
  OrvoBotTeamReviewDecision as Decision,
  OrvoBotTeamReviewItemStatus as Status,
  OrvoBotTeamReviewMemoryAction as MemoryAction,
  OrvoBotTeamReviewSkillAction as SkillAction,
} from '../../proto/duzaziru/v1/memories_and_files_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import type { OwnedBot } from '../sharing/grants.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { savedForBot, requireIn } from './contentAccess.ts';
import { teamMemoriesOf } from './memories.ts';
import { addSkill, botSkillsOf } from './skills.ts';
import { type Proposal, startingContentsOf } from './startingContents.ts';

type KeptProposal = Proposal & {
  createdAtMs: number;
  decision?: { status: Status; atMs: number; byUserId: number };
};

function wireChangeOf(proposal: Proposal) {
  if (proposal.kind === 'skill') {
    const { name, description, body: content } = proposal.skill;
    return { case: 'skill', value: { action: SkillAction.ADD, name, description, content } } as const;
  }
  const action = proposal.action === 'write' ? MemoryAction.WRITE : MemoryAction.FORGET;
  return { case: 'memory', value: { action, memoryType: 'fact', text: proposal.text } } as const;
}

function wireOf(proposal: KeptProposal, { identity }: CloudAccount) {
  const { itemId, summary, decision, createdAtMs, byUserId = identity.userId } = proposal;
  return {
    itemId,
    change: { summary, change: wireChangeOf(proposal) },
    status: decision?.status ?? Status.PENDING,
    proposedByUserId: BigInt(byUserId),
    createdAtMs: BigInt(createdAtMs),
    reviewedByUserId: BigInt(decision?.byUserId ?? 0),
    reviewedAtMs: BigInt(decision?.atMs ?? 0),
  };
}

function apply(proposal: Proposal, { owner, bot }: OwnedBot, nowMs: number): void {
  if (proposal.kind === 'skill') return void addSkill(botSkillsOf(owner, bot.id), proposal.skill, 'bot');
  const facts = teamMemoriesOf(owner, bot.id);
  const known = facts.findIndex(({ text }) => text === proposal.text);
  if (known >= 0) facts.splice(known, 1);
  if (proposal.action === 'write')
    facts.push({ factId: proposal.itemId, text: proposal.text, learnedAtMs: nowMs });
}

export function reviewMethods({ clock }: CloudParts) {
  const proposalsOf = (context: HandlerContext, agentId: string) => {
    const { id } = requireBotFor(callerOf(context), agentId, 'manage').bot;
    return savedForBot<KeptProposal[]>(context, agentId, 'proposals', () =>
      startingContentsOf(id).proposals.map((one) => ({
        ...one,
        createdAtMs: clock.now() - one.hoursAgo * HOUR_MS,
      })),
    );
  };
  return backendMethods('OrvoBotService', MemoriesAndFilesMethods, {
    listOrvoBotTeamReviewItems: ({ agentId, statuses, limit }, context) => ({
      items: proposalsOf(context, agentId)
        .map((proposal) => wireOf(proposal, callerOf(context)))
        .filter(({ status }) => statuses.length === 0 || statuses.includes(status))
        .slice(0, limit || undefined),
    }),
    resolveOrvoBotTeamReviewItem({ agentId, itemId, decision }, context) {
      const account = callerOf(context);
      const proposal = requireIn(proposalsOf(context, agentId), (one) => one.itemId === itemId);
      if (proposal.decision) throw new Refused('conflict', 'That has been reviewed already.');
      const isApproved = decision === Decision.APPROVE;
      if (isApproved) apply(proposal, requireBotFor(account, agentId, 'manage'), clock.now());
      proposal.decision = {
        status: isApproved ? Status.APPROVED : Status.REJECTED,
        atMs: clock.now(),
        byUserId: account.identity.userId,
      };
      return { item: wireOf(proposal, account) };
    },
    summarizeOrvoBotTeamReviewItems: ({ agentId, itemIds }, context) => ({
      summary: proposalsOf(context, agentId)
        .flatMap(({ itemId, summary }) => (itemIds.includes(itemId) ? [`${summary}.`] : []))
        .join(' '),
    }),
    getOrvoBotTeamContextSummary({ agentId }, context) {
      const { owner, bot } = requireBotFor(callerOf(context), agentId, 'use');
      const facts = teamMemoriesOf(owner, bot.id);
      const prose = facts.map(({ text }) => text).join(' ');
      return {
        ...(prose && { summary: { prose, generatedAtMs: BigInt(clock.now()) } }),
        learned: facts.map((fact) => ({ ...fact, learnedAtMs: BigInt(fact.learnedAtMs) })),
        skills: botSkillsOf(owner, bot.id).map(({ name, description, body }) => ({
          name,
          description,
          content: body,
        })),
        memoryCount: facts.length,
      };
    },
  });
}
