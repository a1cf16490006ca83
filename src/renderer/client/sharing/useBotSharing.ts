import { useMemo } from 'react';
import type { AgentAccess } from '../../../contracts/host/botAccess.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import type { Client } from '../client.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import { mapReadState } from '../reads/readStates.ts';
import { canBeShared, canManageBot, canPublishBot, isSharedThroughCopy } from '../team/teamBotRules.ts';
import { useIsInPlaceShareOn } from '../team/useTeamBotFacts.ts';
import { useWorkingTeamId } from '../team/useTeams.ts';
import { useClient } from '../useClient.tsx';
import { type BotShareAvailability, toAudienceChange } from './accessRows.ts';
import { errorOfRefusal, outcomeOfAccessWrite, UNAVAILABLE } from './accessWriteOutcome.ts';
import type { BotSharing } from './botSharing.ts';
import { audienceIn, isOwnerOnly, planShareChange, shareModeOf } from './planShareChange.ts';
import {
  detailsForPrivateBot,
  detailsFromAccess,
  detailsFromVisibility,
  offeredOrganizationOf,
} from './shareDetails.ts';
import { useShareSetting } from './useShareSetting.ts';
import { type BotShareDetails, DEFAULT_SHARE_ROLE } from './vocabulary.ts';

const EMPTY = { status: 'empty' } as const;
const noList: CellView<ReadState<AgentAccess>> = { get: () => EMPTY, subscribe: () => () => {} };

/** Another window, or an earlier start, may have begun to move the Bot into the team. */
async function followShare(roster: Client['roster'], { botId, teamId }: { botId: string; teamId: number }) {
  try {
    const joined = await roster.joinAgentInPlaceShare(botId, teamId);
    if (joined.kind === 'joined') await joined.share.result;
  } catch {
    // The failure is told where the share was begun.
  }
}

export function useBotSharing(botId: string): BotSharing {
  const client = useClient();
  const { roster, botAccess, uiState, shareBot } = client;
  const texts = useTexts();
  const bot = useStoreSelector(roster.snapshots, ({ agentsById }) => agentsById.get(botId));
  const workingTeamId = useWorkingTeamId();
  const isTeamBot = bot?.visibility === 'team';
  const teamId = (isTeamBot ? bot.teamId : undefined) ?? workingTeamId;
  const serverId = isTeamBot && canBeShared(bot) ? bot.serverId : undefined;
  const list = useStore(serverId ? botAccess.snapshotsFor(serverId) : noList);
  const around = useShareSetting(bot, teamId);
  const isInPlaceOn = useIsInPlaceShareOn();
  // A private Bot has no list that names the organization, so that of another Bot in the team has to serve.
  const isFirstShare =
    bot !== undefined && canBeShared(bot) && !isTeamBot && !isSharedThroughCopy(bot, isInPlaceOn);
  const siblingId = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    if (!isFirstShare || teamId === null) return undefined;
    const isOfTeam = (one: AgentRow) => one.visibility === 'team' && one.teamId === teamId;
    return [...agentsById.values()].find((one) => isOfTeam(one) && canBeShared(one) && canManageBot(one))
      ?.serverId;
  });
  const siblingList = useStore(siblingId ? botAccess.snapshotsFor(siblingId) : noList);
  const isIntroDismissed = useStore(uiState.isShareIntroDismissed);

  return useMemo((): BotSharing => {
    const mode = bot && canBeShared(bot) && teamId !== null ? shareModeOf(bot, list, isInPlaceOn) : null;
    const audience = bot && mode ? audienceIn(mode, bot) : 'private';
    const setting = { ...around, audience };
    const availability: BotShareAvailability = {
      isPrivateToViewer: (!bot || !mode || isOwnerOnly(mode, bot)) && around.owner === null,
      isSharedThroughTeamCopy: mode?.kind === 'copy',
      doesCreateLinkPublish: audience === 'private' && bot !== undefined && canPublishBot(bot),
    };

    const readDetails = (): ReadState<BotShareDetails> => {
      if (!mode) return EMPTY;
      if (mode.kind === 'publishing') return { status: 'ready', value: detailsFromVisibility(setting) };
      if (mode.kind === 'access-list' || mode.kind === 'unread')
        return mapReadState(list, (access) => detailsFromAccess(setting, access, texts));
      const hasAccessList = mode.kind === 'in-place';
      const roles = hasAccessList
        ? ([DEFAULT_SHARE_ROLE, 'manager'] as const)
        : ([DEFAULT_SHARE_ROLE] as const);
      return {
        status: 'ready',
        value: detailsForPrivateBot(setting, {
          hasAccessList,
          roles,
          organization: hasAccessList ? offeredOrganizationOf(shownValue(siblingList)) : null,
          isIntroDismissed,
        }),
      };
    };

    return {
      details: readDetails(),
      audience,
      availability,
      plan: (change) =>
        bot && mode ? planShareChange({ client, bot, mode, teamId, shareBot }, change) : null,
      toAudienceChange: (change) => toAudienceChange(availability, change),
      async resendUnsettled() {
        if (!bot?.serverId) return UNAVAILABLE;
        return outcomeOfAccessWrite(await botAccess.commandsFor(bot.serverId).resendUnsettled(), {
          isStrict: true,
        });
      },
      async changeSlackSharing(change, candidates = []) {
        const refusal = serverId && (await botAccess.changeSlackSharing(serverId, change, candidates));
        if (refusal) throw errorOfRefusal(refusal);
      },
      refresh() {
        if (serverId) botAccess.refresh(serverId);
        else if (mode?.kind === 'in-place' && teamId !== null) void followShare(roster, { botId, teamId });
      },
    };
  }, [
    client,
    botAccess,
    roster,
    botId,
    bot,
    serverId,
    teamId,
    list,
    siblingList,
    around,
    isInPlaceOn,
    isIntroDismissed,
    shareBot,
    texts,
  ]);
}
