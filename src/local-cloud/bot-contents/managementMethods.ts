import { AgentsMethods, OrvoBotAgentApprovalMode } from '../../proto/duzaziru/v1/agents_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { requireServerBot } from '../bots/botRecord.ts';
import type { CloudParts } from '../parts.ts';

const DAYS = 90;
const DAY_MS = 86_400_000;
const MINUTES_A_TURN = 4;

export const managementMethods = ({ clock }: CloudParts) =>
  backendMethods('OrvoBotService', AgentsMethods, {
    setOrvoBotAgentAutoReview({ id, autoReview }, context) {
      const account = callerOf(context);
      const isReadOnly = autoReview?.approvalMode === OrvoBotAgentApprovalMode.READ_ONLY;
      account.bots.edit(requireServerBot(account, id).id, { isReadOnly });
      return {};
    },
    // Invented figures: the owner is the only user, and writes a little every day.
    getOrvoBotAgentAnalytics({ agentId }, context) {
      const account = callerOf(context);
      requireServerBot(account, agentId);
      const days = Array.from({ length: DAYS }, (_, index) => {
        const userTurns = 1 + ((index * 5) % 7);
        const day = new Date(clock.now() - (DAYS - 1 - index) * DAY_MS).toISOString().slice(0, 10);
        return {
          day,
          userTurns,
          minutesSaved: userTurns * MINUTES_A_TURN,
          activeUsers: 1,
          trailingSevenDayActiveUsers: 1,
        };
      });
      const userTurns = days.reduce((total, day) => total + day.userTurns, 0);
      const minutesSaved = userTurns * MINUTES_A_TURN;
      const { userId, firstName: displayName } = account.identity;
      return {
        days,
        weeklyActiveUsers: 1,
        minutesSavedMeasured: true,
        totalMinutesSaved: minutesSaved,
        topUsers: [{ userId, displayName, userTurns, minutesSaved, activeDays: DAYS }],
      };
    },
  });
