import type { AgentAccess } from '../../../contracts/host/botAccess.ts';
import { isAccessShared } from '../../../foundation/model/bots/botSharing.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Client } from '../client.ts';
import type { AgentRow } from '../roster/agentRow.ts';
import { isSharedThroughCopy, canManageBot, canPublishBot, shareAudienceOf } from '../team/teamBotRules.ts';
import { planAccessChange, planFirstShare, type ShareWorkspaceOnGrant } from './planAccessChange.ts';
import { planPublishChange } from './planPublishChange.ts';
import type { ShareBot } from './shareBot.ts';
import type { ShareAudience, ShareChange, SharePlan } from './vocabulary.ts';

/** How a Bot's audience is changed at present. */
export type ShareMode =
  /** Still the user's own: its first share moves it to the team, or gives the team a copy. */
  | { kind: 'in-place' | 'copy' }
  | { kind: 'access-list'; known: AgentAccess }
  /** The backend keeps no access list, so the Bot is either published or not. */
  | { kind: 'publishing' }
  /** The Bot's access list hasn't been read yet. */
  | { kind: 'unread' };

export function shareModeOf(bot: AgentRow, list: ReadState<AgentAccess>, isInPlaceOn: boolean): ShareMode {
  if (bot.visibility !== 'team') return { kind: isSharedThroughCopy(bot, isInPlaceOn) ? 'copy' : 'in-place' };
  const known = shownValue(list);
  if (known) return { kind: 'access-list', known };
  if (list.status === 'unavailable') return { kind: 'publishing' };
  // Just moved to the team, it looks as it did a moment ago.
  const isJustMoved = list.status === 'loading' && bot.isAccessGrantsOnly && bot.isAccessOwnerOnly;
  return { kind: isJustMoved ? 'in-place' : 'unread' };
}

/** Where grants alone decide, the list knows sooner than the roster. */
export function audienceIn(mode: ShareMode, bot: AgentRow): ShareAudience {
  if (mode.kind !== 'access-list' || !bot.isAccessGrantsOnly) return shareAudienceOf(bot);
  return isAccessShared(mode.known) ? 'shared' : 'private';
}

/** Whether only the owner can use the Bot. That is also true of a published one whose list has been emptied. */
export const isOwnerOnly = (mode: ShareMode, bot: AgentRow): boolean =>
  audienceIn(mode, bot) === 'private' || (mode.kind === 'access-list' && !isAccessShared(mode.known));

export interface SharePlanContext {
  client: Pick<Client, 'roster' | 'botAccess' | 'botPublishing' | 'teamCopies'>;
  bot: AgentRow;
  mode: ShareMode;
  teamId: number | null;
  shareBot: ShareBot;
  shareWorkspaceOnGrant?: ShareWorkspaceOnGrant;
}

export function planShareChange(context: SharePlanContext, change: ShareChange): SharePlan | null {
  const { client, bot, mode, teamId, shareBot, shareWorkspaceOnGrant } = context;
  if (!canManageBot(bot)) return null;
  const { botPublishing: publishing } = client;
  const [audience, canPublish] = [audienceIn(mode, bot), canPublishBot(bot)];
  const commands = bot.serverId ? client.botAccess.commandsFor(bot.serverId) : null;
  if (change.kind === 'create-link' || mode.kind === 'publishing')
    return planPublishChange({ botId: bot.id, audience, canPublish, publishing }, change);

  switch (mode.kind) {
    case 'unread':
      return null;
    case 'access-list':
      return (
        commands &&
        planAccessChange(
          {
            known: mode.known,
            commands,
            audience,
            canPublish,
            isGrantsOnly: bot.isAccessGrantsOnly === true,
            publish: () => publishing.publish(bot.id),
            replansAdds: commands.isWriting(),
            shareWorkspaceOnGrant,
          },
          change,
        )
      );
    case 'in-place':
      return planFirstShare(
        async () => {
          if (client.roster.agentNow(bot.id)?.visibility !== 'team')
            await shareBot(bot.id, { isInPlace: true, teamId });
          return commands;
        },
        change,
        shareWorkspaceOnGrant,
      );
    case 'copy':
      if (change.kind !== 'set-general-access' || change.access.kind !== 'everyone') return null;
      return {
        confirm: null,
        async run() {
          const copyId = await shareBot(bot.id, { isInPlace: false, teamId });
          client.teamCopies.open({ fromAgentId: bot.id, copyId });
          return { kind: 'updated' };
        },
      };
  }
}
