import { AgentsMethods, OrvoBotAgentApprovalMode } from '../../proto/duzaziru/v1/agents_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import { teamsOf } from '../world/teams.ts';
import { inventAnalytics } from './analytics.ts';

const GUEST = { userId: 0, displayName: 'A guest', isExternal: true };

export const managementMethods = ({ clock }: CloudParts) =>
  backendMethods('OrvoBotService', AgentsMethods, {
    setOrvoBotAgentAutoReview({ id, autoReview }, context) {
      const account = callerOf(context);
      const isReadOnly = autoReview?.approvalMode === OrvoBotAgentApprovalMode.READ_ONLY;
      const { owner, bot } = requireBotFor(account, id, 'manage');
      owner.bots.edit(bot.id, { isReadOnly });
      return {};
    },
    getOrvoBotAgentAnalytics({ agentId }, context) {
      const account = callerOf(context);
      const { team } = requireBotFor(account, agentId, 'manage').bot;
      const { userId, firstName: displayName } = account.identity;
      const people = teamsOf(account).all.find(({ id }) => id === team?.id)?.people ?? [];
      const others = people.length > 0 ? [...people.filter((one) => one.userId !== userId), GUEST] : [];
      return inventAnalytics([{ userId, displayName }, ...others], clock.now());
    },
  });
