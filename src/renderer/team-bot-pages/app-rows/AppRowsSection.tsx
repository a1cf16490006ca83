import { use, useEffect, useId } from 'react';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { isServerHosted } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { canManageBot, isTeamBotSurface, shareAudienceOf } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SlackIcon } from '../../platform/ui-kit/icon/brand.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { slackAudienceCopy } from '../slack/stepTexts.ts';
import { text as slackText } from '../slack/messages.ts';
import { slackDialogModelOf } from '../slack/slackDialogModel.ts';
import { useTeamsIntegrationShown } from '../teams/useTeamsIntegrationShown.ts';
import { WorkspaceAppRow } from '../workspace-app/WorkspaceAppRow.tsx';
import { AppRowsTip } from './AppRowsTip.tsx';
import { text } from './messages.ts';
import {
  type AppRowState,
  isBusyRowState,
  rowStateNeedsAttention,
  slackInstallRowStateOf,
  slackRowStateOf,
  teamsConnectBlockOf,
  teamsRowStateOf,
} from './rowStates.ts';
import { UnpublishButton } from './UnpublishButton.tsx';

/** Nothing can be done about the app until these have ended. */
const UNDER_WAY: readonly AppRowState[] = ['updating', 'removing'];

const IN_USE: readonly AppRowState[] = ['connected', 'needs_update'];

/** Users who can't manage the Bot see where else it answers, and nothing of what is being set up. */
const isSlackShown = (agent: AgentRow): boolean => {
  const status = agent.slackStatus ?? 'none';
  if (!isServerHosted(agent) || agent.isGroup) return false;
  if (!canManageBot(agent)) return IN_USE.includes(status);
  return isTeamBotSurface(agent) || status !== 'none';
};

/** The Bot's apps in the services where teams talk. */
export function AppRowsSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const hasSlack = isSlackShown(agent);
  const isTeamsShown = useTeamsIntegrationShown(agent);
  const hasTeams = isTeamsShown && (canManageBot(agent) || agent.teamsConnected === true);
  if (!hasSlack && !hasTeams) return null;
  return (
    <InfoPaneSection
      heading={say(text.heading)}
      headingId={headingId}
      headingTrailing={<UnpublishButton agent={agent} />}
    >
      <InfoPaneCardList labelledBy={headingId}>
        {hasSlack && <SlackAppRow agent={agent} />}
        {hasTeams && <TeamsAppRow agent={agent} />}
      </InfoPaneCardList>
      {canManageBot(agent) && <AppRowsTip />}
    </InfoPaneSection>
  );
}

function useStatusText(agent: AgentRow) {
  const say = useTranslate();
  const { name: agentName } = useAgentLabel(agent);
  return (state: AppRowState, place: string | null | undefined) =>
    state === 'connected' && place ? say(text.connectedIn, { place }) : say(text[state], { agentName });
}

function SlackAppRow({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { slackApp } = useClient();
  const statusText = useStatusText(agent);
  const openTeamBot = use(ShellActionsContext)?.openTeamBot;
  const session = useStore(slackApp.session);
  const step = session?.agentId === agent.id ? session.step : null;
  const state: AppRowState =
    (step && (slackInstallRowStateOf(step) ?? slackRowStateOf(step))) ?? agent.slackStatus ?? 'none';
  const isUnderWay = UNDER_WAY.includes(state);
  // The dialog in which it began may have been closed.
  useEffect(
    () => (isUnderWay ? slackApp.view({ agentId: agent.id }) : undefined),
    [slackApp, agent.id, isUnderWay],
  );
  // Whoever has published a Bot is told what Slack would be good for.
  const model = state === 'none' && shareAudienceOf(agent) === 'shared' ? slackDialogModelOf(agent) : null;
  return (
    <WorkspaceAppRow
      icon={<SlackIcon size={16} />}
      name={model ? say(slackText.addHeading, { agentName: model.agentName }) : 'Slack'}
      status={model ? slackAudienceCopy(say, model) : statusText(state, agent.slackWorkspaceName)}
      isWrapped={model !== null}
      isBusy={isBusyRowState(state)}
      needsAttention={rowStateNeedsAttention(state)}
      isDisabled={isUnderWay}
      paneKey="team-slack"
      onOpen={openTeamBot && (() => openTeamBot({ agentId: agent.id, panel: 'slack' }))}
    />
  );
}

function TeamsAppRow({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { teamsApp } = useClient();
  const statusText = useStatusText(agent);
  const openTeamBot = use(ShellActionsContext)?.openTeamBot;
  const { id, published, teamsConnected } = agent;
  // Whether it is published decides whether it can be added.
  useEffect(() => teamsApp.view({ agentId: id }), [teamsApp, id, published]);
  // Somebody else may have added or removed it, also in another window.
  useEffect(() => void teamsApp.refresh(), [teamsApp, teamsConnected]);
  const session = useStore(teamsApp.session);
  const isRead = session?.agentId === id;
  const state = isRead
    ? teamsRowStateOf(session.step, canManageBot(agent), teamsConnectBlockOf(session))
    : 'loading';
  const place = isRead && session.step.kind === 'installed' ? session.step.tenant?.displayName : null;
  return (
    <WorkspaceAppRow
      icon={<Icon name="people" />}
      name={say(text.teams)}
      status={statusText(state, place)}
      isBusy={isBusyRowState(state)}
      needsAttention={rowStateNeedsAttention(state)}
      isDisabled={state === 'not_published'}
      paneKey="team-teams"
      onOpen={openTeamBot && (() => openTeamBot({ agentId: id, panel: 'teams' }))}
    />
  );
}
