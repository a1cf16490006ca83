import type { AnalyticsUser, BotAnalytics, SharedMemories } from '../../../contracts/host/botReview.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { AgentsMethods, OrvoBotAgentApprovalMode as Mode } from '../../../proto/duzaziru/v1/agents_pb.js';
import {
  MemoriesAndFilesMethods,
  OrvoBotTeamReviewDecision,
} from '../../../proto/duzaziru/v1/memories_and_files_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';
import { skillOf } from './pluginRecords.ts';
import { reviewItemOf, WIRE_REVIEW_STATUSES } from './reviewItems.ts';
import { factOf } from './userMemories.ts';

const AgentsService = serviceOf('duzaziru.v1.OrvoBotService', AgentsMethods);
const MemoriesService = serviceOf('duzaziru.v1.OrvoBotService', MemoriesAndFilesMethods);

const DECISIONS = { approve: OrvoBotTeamReviewDecision.APPROVE, reject: OrvoBotTeamReviewDecision.REJECT };

const usersOf = (users: readonly AnalyticsUser[]): AnalyticsUser[] =>
  users.map(({ userId, displayName, userTurns, minutesSaved, isExternal, activeDays }) => ({
    userId,
    displayName,
    userTurns,
    minutesSaved,
    isExternal,
    activeDays,
  }));

/** What the managers of a team Bot see and decide: its use, what it has learned, and what it wants to keep. */
export function createBotManagementClient(deps: BotClientDeps) {
  const { service: agents, callOptions } = botClient(AgentsService, deps);
  const { service: memories } = botClient(MemoriesService, deps);
  return {
    async getAnalytics(agentId: string): Promise<BotAnalytics> {
      const reply = await agents().getOrvoBotAgentAnalytics({ agentId }, callOptions);
      return {
        days: reply.days.map(
          ({ day, userTurns, minutesSaved, activeUsers, trailingSevenDayActiveUsers }) => ({
            day,
            userTurns,
            minutesSaved,
            activeUsers,
            trailingSevenDayActiveUsers,
          }),
        ),
        topUsers: usersOf(reply.topUsers),
        topUsersByWindow: reply.topUsersByWindow.map(({ windowDays, topUsers }) => ({
          windowDays,
          topUsers: usersOf(topUsers),
        })),
        minutesSavedMeasured: reply.minutesSavedMeasured,
        totalMinutesSaved: reply.totalMinutesSaved,
        minutesSavedBeforeWindow: reply.minutesSavedBeforeWindow,
        weeklyActiveUsers: reply.weeklyActiveUsers,
      };
    },
    async getSharedMemories(agentId: string): Promise<SharedMemories> {
      const { summary, stale, learned, skills, memoryCount } = await memories().getOrvoBotTeamContextSummary(
        { agentId },
        callOptions,
      );
      return {
        summary: summary
          ? { prose: summary.prose, generatedAtMs: Number(summary.generatedAtMs), isStale: stale }
          : null,
        learned: learned.map(factOf),
        skills: skills.map(skillOf),
        memoryCount,
      };
    },
    async listReviewItems({ statuses: wanted, ...query }: ArgsOf<'listBotReviewItems'>) {
      const statuses = wanted.map((status) => WIRE_REVIEW_STATUSES[status]);
      const { items } = await memories().listOrvoBotTeamReviewItems({ ...query, statuses }, callOptions);
      return items.flatMap((item) => reviewItemOf(item) ?? []);
    },
    async resolveReviewItem({ decision, ...named }: ArgsOf<'resolveBotReviewItem'>) {
      const { item } = await memories().resolveOrvoBotTeamReviewItem(
        { ...named, decision: DECISIONS[decision] },
        callOptions,
      );
      return item ? reviewItemOf(item) : null;
    },
    summarizeReviewItems: async (named: ArgsOf<'summarizeBotReviewItems'>) => ({
      summary: (await memories().summarizeOrvoBotTeamReviewItems(named, callOptions)).summary,
    }),
    async setAutoReview({ agentId, autoReview }: ArgsOf<'setBotAutoReview'>) {
      const approvalMode = autoReview.approvalMode === 'read-only' ? Mode.READ_ONLY : Mode.UNSPECIFIED;
      await agents().setOrvoBotAgentAutoReview({ id: agentId, autoReview: { approvalMode } }, callOptions);
    },
  };
}
