import type { HandlerContext } from '@connectrpc/connect';
import { backendHeaders } from '../../contracts/host/backendWire.ts';
import { parseTeamId } from '../../foundation/model/accounts/teamId.ts';
import {
  AgentAccessMethods,
  CloneOrvoBotAgentToTeamOutcome as Cloning,
  OrvoBotAgentInPlaceShareState as ShareState,
  PublishOrvoBotAgentOutcome as Publishing,
  SetOrvoBotAgentVisibilityOutcome as Flipping,
  ShareOrvoBotAgentInPlaceOutcome as Sharing,
  UnpublishOrvoBotAgentOutcome as Unpublishing,
} from '../../proto/duzaziru/v1/agent_access_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { recordOf, requireServerBot } from '../bots/botRecord.ts';
import { duplicateBot } from '../bots/creation.ts';
import type { CloudParts } from '../parts.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { teamsOf } from '../world/teams.ts';
import { isInTeam } from './grants.ts';

/** A share in place is done as soon as it has begun. */
export function teamBotMethods({ accounts, clock }: Pick<CloudParts, 'accounts' | 'clock'>) {
  /** Every member keeps a copy of the team's setting. */
  const linkPreviewsOf = (teamId: number, context: HandlerContext) => {
    if (!isInTeam(callerOf(context), teamId)) throw new Refused('forbidden', 'This isn’t your team.');
    const members = accounts.all().filter((account) => isInTeam(account, teamId));
    return members.map((member) => member.keep(`link-preview/${teamId}`, () => ({ enabled: false })));
  };

  return backendMethods('OrvoBotService', AgentAccessMethods, {
    setOrvoBotAgentVisibility({ agentId }, context) {
      const bot = callerOf(context).bots.require(agentId);
      const teamId = teamIdOf(context);
      if (bot.runsOn !== 'server') return { outcome: Flipping.UNSUPPORTED_HARNESS };
      if (teamId === undefined) return { outcome: Flipping.NO_TEAM };
      if (!bot.team) moveToTeam(bot, teamId, context);
      return { outcome: Flipping.UPDATED, agent: recordOf(bot) };
    },
    cloneOrvoBotAgentToTeam(request, context) {
      const source = callerOf(context).bots.require(request.agentId);
      const teamId = teamIdOf(context, request.teamId);
      if (!isShareable(source)) return { outcome: Cloning.UNSUPPORTED };
      if (teamId === undefined) return { outcome: Cloning.NO_TEAM };
      const copy = duplicateBot(callerOf(context), source, {
        creationNonce: `${source.id}/${request.offerEntryId}`,
      });
      moveToTeam(copy, teamId, context);
      return { outcome: Cloning.CLONED, agent: recordOf(copy) };
    },
    shareOrvoBotAgentInPlace(request, context) {
      const bot = callerOf(context).bots.require(request.agentId);
      const teamId = teamIdOf(context, request.teamId);
      if (!isShareable(bot)) return { outcome: Sharing.UNSUPPORTED };
      if (teamId === undefined) return { outcome: Sharing.INELIGIBLE };
      moveToTeam(bot, teamId, context);
      return { outcome: Sharing.STARTED };
    },
    getOrvoBotAgentInPlaceShareStatus: ({ agentId }, context) =>
      callerOf(context).bots.require(agentId).team
        ? { state: ShareState.DONE, shared: true }
        : { state: ShareState.NOT_STARTED },
    publishOrvoBotAgent({ agentId }, context) {
      const bot = requireServerBot(callerOf(context), agentId);
      if (!bot.team) return { outcome: Publishing.NOT_SHARED };
      if (bot.team.publishedAtMs !== null) return { outcome: Publishing.ALREADY_PUBLISHED };
      callerOf(context).bots.edit(bot.id, { team: { ...bot.team, publishedAtMs: clock.now() } });
      return { outcome: Publishing.PUBLISHED, agent: recordOf(bot) };
    },
    unpublishOrvoBotAgent({ agentId }, context) {
      const bot = requireServerBot(callerOf(context), agentId);
      if (!bot.team) return { outcome: Unpublishing.NOT_SHARED };
      if (bot.team.publishedAtMs === null) return { outcome: Unpublishing.NOT_PUBLISHED };
      moveToTeam(bot, bot.team.id, context);
      return { outcome: Unpublishing.UNPUBLISHED, agent: recordOf(bot) };
    },
    getOrvoBotTeamLinkPreview: ({ teamId }, context) => ({
      setting: { enabled: linkPreviewsOf(teamId, context).some(({ enabled }) => enabled) },
    }),
    setOrvoBotTeamLinkPreview({ teamId, enabled }, context) {
      for (const setting of linkPreviewsOf(teamId, context)) setting.enabled = enabled;
      return { setting: { enabled } };
    },
  });
}

const isShareable = (bot: Bot) => bot.runsOn === 'server' && !bot.memberIds && !bot.team;

/** Unpublished. */
const moveToTeam = (bot: Bot, id: number, context: HandlerContext) =>
  callerOf(context).bots.edit(bot.id, { team: { id, publishedAtMs: null } });

/** The team that is asked for, else the selected one, else the first; nothing when it isn't the caller's. */
function teamIdOf(context: HandlerContext, asked?: number): number | undefined {
  const wanted = asked ?? parseTeamId(context.requestHeader.get(backendHeaders.teamId) ?? '');
  return teamsOf(callerOf(context)).all.find(({ id }) => wanted === undefined || id === wanted)?.id;
}
