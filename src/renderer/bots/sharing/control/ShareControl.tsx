import type { ComponentProps } from 'react';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { isAwaited } from '../../../client/reads/readStates.ts';
import { useAgentRow } from '../../../client/roster/useAgentRow.ts';
import { isSharedThroughCopy } from '../../../client/team/teamBotRules.ts';
import { useIsInPlaceShareOn } from '../../../client/team/useTeamBotFacts.ts';
import { useTeamSelection } from '../../../client/team/useTeams.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { useTemplateDetailsDialog } from '../../templates/details/useTemplateDetailsDialog.tsx';
import { BotShareMenu } from '../../templates/menus/BotShareMenu.tsx';
import { BotInviteTrigger, BotShareTrigger, type SharePlacement } from './BotShareTrigger.tsx';
import { useBotShareControl, useHasSharePopover } from './shareControlKind.ts';

export interface ShareControlProps
  extends Pick<ComponentProps<typeof BotShareMenu>, 'onOpenPublishedBotTemplate'> {
  agent: AgentRow;
  placement: SharePlacement;
}

/** The way in which the viewer can share this Bot: with their team, by invites, or as a template. */
export function ShareControl(props: ShareControlProps) {
  const { agent, placement } = props;
  const control = useBotShareControl(agent);
  const details = useTemplateDetailsDialog(agent.id);
  const hasPopover = useHasSharePopover(agent);
  const isSharedAsCopy = isSharedThroughCopy(agent, useIsInPlaceShareOn());
  const isPolicyAwaited = useStoreSelector(useClient().teamPolicy.snapshots, isAwaited);
  const areTeamsLoading = useTeamSelection(({ memberships }) => isAwaited(memberships));
  if (control.kind === 'invite')
    return <BotInviteTrigger key={agent.id} serverId={control.serverId} {...{ agent, placement }} />;
  // The team's policy decides whether a private Bot can be shared itself.
  if (hasPopover && isPolicyAwaited && isSharedAsCopy && !isSharedThroughCopy(agent, true)) return null;
  // Where sharing means a copy, the chat offers both kinds of copy side by side.
  const offersCopies = isSharedAsCopy && placement === 'chat-header';
  if (hasPopover && !offersCopies) return <BotShareTrigger key={agent.id} {...{ agent, placement }} />;
  if (areTeamsLoading || control.kind === 'pending') return null;
  return (
    <>
      <BotShareMenu onOpenPublishedBotTemplate={details.open} {...props} />
      {details.dialog}
    </>
  );
}

export function HeaderShare({ agentId }: { agentId: string }) {
  const agent = useAgentRow(agentId);
  return agent && <ShareControl agent={agent} placement="chat-header" />;
}
