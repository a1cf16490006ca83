import { type KeyboardEvent, useEffect, useId, useRef, useState } from 'react';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { ManageOpenState } from '../../client/directory/manageStage.ts';
import { useExposedGate, useFeatureGate } from '../../client/experiments/featureGates.ts';
import type { PromptContent } from '../../client/rich-text/promptDocument.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { botViewerCapabilitiesOf } from '../../client/roster/viewerCapabilities.ts';
import { isPrivateToViewer, isTeamBotSurface } from '../../client/team/teamBotRules.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { InfoPaneTabs } from '../../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { LazyBotShareStateLine, LazyShareControl } from '../sharing/lazyShare.tsx';
import { AnalyticsSection } from './analytics/AnalyticsSection.tsx';
import { BotSettings } from './BotSettings.tsx';
import { ConnectorsSection } from './connectors/ConnectorsSection.tsx';
import { VaultLoginsSection } from './connectors/VaultLoginsSection.tsx';
import { FilesLibrary } from './files/FilesLibrary.tsx';
import { CountBadge } from './learned-review/CountBadge.tsx';
import { LearnedItemsReview } from './learned-review/LearnedItemsReview.tsx';
import { useLearningsTabState, useSelfWrittenSkills } from './learned-review/reviewState.ts';
import './manage.css';
import { text } from './messages.ts';
import { AnchoredRoutines, ProfileSections } from './ProfileSections.tsx';
import { useBotManageReadsRefresh, useBotPublishState, useIsBotManageSettled } from './readiness.ts';
import { SkillsSection } from './skills/SkillsSection.tsx';
import { useKeptFocus } from './useKeptFocus.ts';

interface BotManageScreenProps {
  opened: ManageOpenState;
  /** Leaves the screen for the Bot's chat, with this in the composer. */
  seedDraft(content: PromptContent): void;
  onClose(): void;
}

/** Shows how a Bot is used and what it carries, in place of its chat. */
export function BotManageScreen(props: BotManageScreenProps) {
  const { agentId } = props.opened;
  const agent = useAgentRow(agentId);
  return agent && <Screen key={agentId} agent={agent} {...props} />;
}

function Screen({ agent, opened, seedDraft, onClose }: BotManageScreenProps & { agent: AgentRow }) {
  const say = useTranslate();
  const id = useId();
  const canManage = botViewerCapabilitiesOf(agent).canSeeWrench;
  const learnings = useLearningsTabState(agent);
  const isSettled = useIsBotManageSettled(agent);
  const hasProfile = useFeatureGate('orvo_bot_profile_tabs');
  // With the profile tabs on, the profile shows the routines.
  const hasRoutines = useExposedGate('orvo_bot_profile_automations');
  useBotManageReadsRefresh(agent, canManage);

  const [chosen, setChosen] = useState(opened);
  if (chosen.request !== opened.request) setChosen(opened);
  const { tab } = chosen;

  const root = useRef<HTMLElement>(null);
  useKeptFocus(root);
  useEffect(() => {
    if (isSettled && opened.focus)
      root.current?.querySelector(`[data-anchor="${opened.focus.anchor}"]`)?.scrollIntoView();
  }, [isSettled, opened.focus]);

  const closeOnEscape = (event: KeyboardEvent<HTMLElement>) => {
    // Keys of a dialog or a menu that was opened from here bubble through too.
    const isOwn = event.target instanceof Node && event.currentTarget.contains(event.target);
    if (event.key !== 'Escape' || event.defaultPrevented || !isOwn || isComposingKey(event.nativeEvent))
      return;
    event.preventDefault();
    onClose();
  };
  // Both stay mounted: an upload or a decision goes on while the other tab is shown.
  const panel = (value: typeof tab) => ({
    id: `${id}-${value}`,
    hidden: tab !== value,
    ...(canManage && { role: 'tabpanel', 'aria-labelledby': `${id}-${value}-tab` }),
  });
  const tabOf = (value: typeof tab, count = 0) => ({
    value,
    tabId: `${id}-${value}-tab`,
    panelId: `${id}-${value}`,
    label: (
      <>
        {say(text[value])}
        <CountBadge count={count} />
      </>
    ),
  });

  return (
    <div role="presentation" className="tamb-manage" onKeyDown={closeOnEscape}>
      <header className="tamb-manage__bar">
        <IconButton icon="arrow-left" rounded size="lg" aria-label={say(text.backToChat)} onClick={onClose} />
        <KitText level="heading3">{say(canManage ? text.manageBot : text.profile)}</KitText>
        <LazyShareControl agent={agent} placement="pane-header" />
      </header>
      <main
        ref={root}
        className="tamb-manage__page"
        tabIndex={-1}
        aria-labelledby={id}
        aria-busy={!isSettled}
      >
        <div className="tamb-manage__identity">
          <AgentAvatar agent={agent} size="xl" />
          <div>
            <h1 id={id}>
              <bdi>{agent.name}</bdi>
            </h1>
            <LazyBotShareStateLine
              botId={agent.id}
              align="start"
              reservesSpace
              tellsFailure
              isPrivateToViewer={isPrivateToViewer(agent)}
              sharedLabel="shared-bot"
            />
          </div>
        </div>
        {canManage && (
          <InfoPaneTabs
            label={say(text.manageNamed, { name: agent.name })}
            size="md"
            tabs={[tabOf('general'), tabOf('knowledge', learnings.pendingCount)]}
            value={tab}
            onSelect={(next) => setChosen({ ...chosen, tab: next })}
          />
        )}
        <div {...panel('general')}>
          {canManage && <AnalyticsSection agent={agent} />}
          {!hasProfile && hasRoutines && <AnchoredRoutines agent={agent} />}
          {canManage && isTeamBotSurface(agent) && (
            <>
              <ConnectorsSection agent={agent} />
              {agent.serverId && <VaultLoginsSection agent={agent} />}
            </>
          )}
          <BotSettings agent={agent} />
        </div>
        <div {...panel('knowledge')}>
          {canManage && <KnowledgeView agent={agent} hasReview={learnings.isShown} seedDraft={seedDraft} />}
          <ProfileSections agent={agent} hasKnowledge={canManage} />
        </div>
      </main>
    </div>
  );
}

function KnowledgeView(
  props: { agent: AgentRow; hasReview: boolean } & Pick<BotManageScreenProps, 'seedDraft'>,
) {
  const { agent, hasReview, seedDraft } = props;
  const say = useTranslate();
  const publishState = useBotPublishState(agent);
  const hasLibrary = useFeatureGate('orvo_bot_pre_share_disclosure');
  return (
    <>
      <KitText as="p" level="body2" color="secondary" className="tamb-manage__audience">
        {publishState !== 'pending' &&
          say(publishState === 'shared' ? text.knownToAll : text.knownToYou, { name: agent.name })}
      </KitText>
      {hasReview && <LearnedItemsReview agent={agent} seedDraft={seedDraft} />}
      <SkillsSection agentId={agent.id} selfWritten={useSelfWrittenSkills(agent.id, hasReview)} />
      {hasLibrary && <FilesLibrary agentId={agent.id} />}
    </>
  );
}
