import { use } from 'react';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { SUGGESTION_ICONS } from '../../../contracts/host/reportValues.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { botManageEntryOf, useManageEntryFacts } from '../../bots/manage/manageEntry.ts';
import { useLearningsTabState } from '../../bots/manage/learned-review/reviewState.ts';
import { useBotRoutines } from '../../bots/manage/routines/useBotRoutines.ts';
import { setupSuggestionsOf } from './setupSuggestions.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { ShellActionsContext, type TeamBotPanel } from '../../client/shellActions.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { useHasAnyMeetings } from '../../meetings/useBotMeetings.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { type IconName, isIconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { teamsConnectBlockOf, teamsRowStateOf } from '../app-rows/rowStates.ts';
import { slackDialogModelOf } from '../slack/slackDialogModel.ts';
import { useTeamsIntegrationShown } from '../teams/useTeamsIntegrationShown.ts';
import { text } from './messages.ts';

export interface NextStep {
  id: string;
  icon: IconName;
  title: string;
  /** For reports. The app's own steps aren't among them. */
  reportedAs?: Extract<ArgsOf<'reportBotSuggestions'>, { action: 'shown' }>['row'];
  /** `onSent` hears when the user sends the prompt that the step has offered. */
  run(onSent?: () => void): void;
}

/** Null until it is known what there is to offer, so that nothing comes and goes again. */
export function useTeamBotSetupSuggestions(agent: AgentRow): NextStep[] | null {
  const say = useTranslate();
  const { uiState, manageStage, teamsApp } = useClient();
  const { seedPrompt, openTeamBot } = use(ShellActionsContext) ?? {};
  const isHidden = useStore(uiState.isBotSuggestedDismissed);
  const retired = useStore(uiState.retiredBotSuggestions).get(agent.id) ?? [];
  const learnings = useLearningsTabState(agent);
  const routines = useBotRoutines(agent);
  const canManage = canManageBot(agent);
  const manageFacts = useManageEntryFacts();
  const canReview = manageFacts.isManageScreenOn && botManageEntryOf(agent, manageFacts).isShown;
  const teams = useStore(teamsApp.session);
  const isTeamsShown = useTeamsIntegrationShown(agent);
  const isMeetingsOn = useFeatureGate('tamb_pitman');
  const hadMeetings = useHasAnyMeetings(agent);
  if (isHidden) return [];
  if (!learnings.isSettled || !routines.isSettled || hadMeetings === undefined) return null;

  const steps: NextStep[] = [];
  if (canReview && learnings.pendingCount > 0)
    steps.push({
      id: 'setup:learnings',
      icon: 'brain',
      title: say(text.review, { count: learnings.pendingCount }),
      run: () => manageStage.open(agent.id, 'knowledge'),
    });
  const hasRoutine = routines.automations.length + routines.teammateAutomations.length > 0;
  const canCreateRoutine = agent.automationPolicy?.viewerAllowedActions.includes('create') ?? canManage;
  if (seedPrompt && canCreateRoutine && !hasRoutine && !routines.coldFailure)
    steps.push({
      id: 'setup:routine',
      icon: 'clock',
      title: say(text.giveRoutine),
      run: () => seedPrompt(agent.id, say(text.routinePrompt)),
    });
  if (seedPrompt && canManage && isMeetingsOn && !hadMeetings)
    steps.push({
      id: 'setup:meeting',
      icon: 'video-camera',
      title: say(text.takeToMeeting),
      run: () => seedPrompt(agent.id, say(text.meetingPrompt)),
    });
  for (const { id, icon, title, prompt } of agent.suggestions ?? [])
    if (seedPrompt)
      steps.push({
        id,
        icon: isIconName(icon) ? icon : 'sparkle',
        title,
        reportedAs: {
          source: 'side_model',
          suggestionId: id,
          icon: isOneOf(SUGGESTION_ICONS, icon) ? icon : 'sparkle',
        },
        run: (onSent) => seedPrompt(agent.id, prompt, withoutAbsent({ onSent })),
      });

  const slack = slackDialogModelOf(agent);
  const teamsState =
    teams?.agentId === agent.id
      ? teamsRowStateOf(teams.step, canManage, teamsConnectBlockOf(teams))
      : 'loading';
  // Only managers have the row that reads it.
  const isTeamsPending = isTeamsShown && canManage && teamsState === 'loading';
  const isTeamsOpen = isTeamsShown && teamsState === 'none';
  // The roster hears of it a little later.
  const isTeamsAdded = isTeamsShown && ['connected', 'needs_update', 'updating'].includes(teamsState);
  const hasNoApp = slack?.slackStatus === 'none' && !agent.teamsConnected && !isTeamsAdded;
  const isSlackOffered = openTeamBot && slack?.isSupported && slack.viewerCanInstall && hasNoApp;
  const offerOf = () => {
    if (!isSlackOffered) return { kind: 'none' } as const;
    if (isTeamsPending) return { kind: 'pending' } as const;
    return { kind: 'offered', step: 'slack', ...(isTeamsOpen && { teams: 'teams' as const }) } as const;
  };
  const suggestions = setupSuggestionsOf<TeamBotPanel, NextStep>('on', offerOf(), steps, retired);
  if (suggestions.kind !== 'shown') return suggestions.kind === 'empty' ? [] : null;
  return suggestions.rows.map((row) =>
    row.kind === 'written'
      ? row.suggestion
      : {
          id: row.id,
          icon: 'chat-bubble',
          title: say(row.step === 'teams' ? text.connectTeams : text.connectSlack),
          reportedAs: { source: row.step === 'teams' ? 'teams' : 'slack' },
          run: () => openTeamBot?.({ agentId: agent.id, panel: row.step }),
        },
  );
}
