import type { HandlerContext } from '@connectrpc/connect';
import {
  AgentAccessMethods,
  CloneOrvoBotAgentToTeamOutcome as Cloning,
  OrvoBotAgentInPlaceShareState as ShareState,
  PublishOrvoBotAgentOutcome as Publishing,
  SetOrvoBotAgentVisibilityOutcome as Flipping,
  ShareOrvoBotAgentInPlaceOutcome as Sharing,
  UnpublishOrvoBotAgentOutcome as Unpublishing,
} from '../../proto/duzaziru/v1/agent_access_pb.js';
import { callingTeamOf } from '../backend/callingTeam.ts';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { canMoveIntoTeam, isShareable, recordOf } from '../bots/botRecord.ts';
import { beginCarryOver } from '../carry-over/carryOver.ts';
import type { CloudParts } from '../parts.ts';
import type { Bot } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { requireAnyBotFor, requireBotFor } from './botAccess.ts';
import { isInTeam, sharingOf, sharingRefusal } from './grants.ts';
import { copyToTeam, makeDraft } from './teamDrafts.ts';

const SLOW_SHARE_MS = 3000;

export function teamBotMethods({
  accounts,
  clock,
  habits,
}: Pick<CloudParts, 'accounts' | 'clock' | 'habits'>) {
  const unfinishedShares = new WeakMap<Bot, ShareState>();
  const botToShare = (agentId: string, context: HandlerContext) => {
    const { bot } = requireAnyBotFor(callerOf(context), agentId, 'own');
    if (habits.sharing?.isDisabled) throw sharingRefusal('sharing-disabled');
    return bot;
  };
  /** Every member keeps a copy of the team's setting. */
  const linkPreviewsOf = (teamId: number, context: HandlerContext) => {
    if (!isInTeam(callerOf(context), teamId)) throw new Refused('forbidden', 'This isn’t your team.');
    const members = accounts.all().filter((account) => isInTeam(account, teamId));
    return members.map((member) => member.keep(`link-preview/${teamId}`, () => ({ enabled: false })));
  };

  return backendMethods('OrvoBotService', AgentAccessMethods, {
    setOrvoBotAgentVisibility({ agentId }, context) {
      const bot = botToShare(agentId, context);
      const teamId = callingTeamOf(context)?.id;
      if (bot.runsOn !== 'server') return { outcome: Flipping.UNSUPPORTED_HARNESS };
      if (teamId === undefined) return { outcome: Flipping.NO_TEAM };
      if (!bot.team) makeDraft(callerOf(context), bot, teamId);
      return { outcome: Flipping.UPDATED, agent: recordOf(bot) };
    },
    cloneOrvoBotAgentToTeam(request, context) {
      const source = botToShare(request.agentId, context);
      const teamId = callingTeamOf(context, request.teamId)?.id;
      if (!isShareable(source)) return { outcome: Cloning.UNSUPPORTED };
      if (teamId === undefined) return { outcome: Cloning.NO_TEAM };
      const copy = copyToTeam(callerOf(context), source, { teamId, offerEntryId: request.offerEntryId });
      return { outcome: Cloning.CLONED, agent: recordOf(copy) };
    },
    shareOrvoBotAgentInPlace(request, context) {
      const bot = botToShare(request.agentId, context);
      const teamId = callingTeamOf(context, request.teamId)?.id;
      if (!canMoveIntoTeam(bot)) return { outcome: Sharing.UNSUPPORTED };
      const { inPlaceShares } = habits.sharing ?? {};
      if (teamId === undefined || inPlaceShares === 'ineligible') return { outcome: Sharing.INELIGIBLE };
      const account = callerOf(context);
      const finish = () => {
        account.bots.edit(bot.id, { team: { id: teamId, publishedAtMs: null, isGrantsOnly: true } });
        beginCarryOver(account, { agentId: bot.id, sessionId: '' });
      };
      unfinishedShares.set(bot, inPlaceShares === 'failed' ? ShareState.FAILED : ShareState.RUNNING);
      if (inPlaceShares === 'slow') clock.schedule(SLOW_SHARE_MS, finish);
      else if (inPlaceShares === undefined) finish();
      return { outcome: Sharing.STARTED };
    },
    getOrvoBotAgentInPlaceShareStatus({ agentId }, context) {
      const bot = callerOf(context).bots.require(agentId);
      if (bot.team) return { state: ShareState.DONE, shared: true };
      return { state: unfinishedShares.get(bot) ?? ShareState.NOT_STARTED };
    },
    publishOrvoBotAgent({ agentId }, context) {
      const { owner, bot } = requireBotFor(callerOf(context), agentId, 'manage');
      if (habits.sharing?.isDisabled) throw sharingRefusal('sharing-disabled');
      if (!bot.team) return { outcome: Publishing.NOT_SHARED };
      if (bot.team.publishedAtMs !== null) return { outcome: Publishing.ALREADY_PUBLISHED };
      // Invalidates changes that were planned for the draft: they would drop the team's grant, which counts from now
      // on.
      sharingOf(owner, bot).version += 1;
      owner.bots.edit(bot.id, { team: { ...bot.team, publishedAtMs: clock.now() } });
      return { outcome: Publishing.PUBLISHED, agent: recordOf(bot) };
    },
    unpublishOrvoBotAgent({ agentId }, context) {
      const { owner, bot } = requireBotFor(callerOf(context), agentId, 'manage');
      if (!bot.team) return { outcome: Unpublishing.NOT_SHARED };
      if (bot.team.publishedAtMs === null) return { outcome: Unpublishing.NOT_PUBLISHED };
      owner.bots.edit(bot.id, { team: { ...bot.team, publishedAtMs: null } });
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
