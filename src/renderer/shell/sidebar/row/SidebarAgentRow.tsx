import { memo } from 'react';
import { agentDisplayName } from '../../../../foundation/model/bots/agentDisplayName.ts';
import { lastEntryPreviewText } from '../../../../foundation/model/previews/entryPreview.ts';
import { activityRecordOf, formatActivityText } from '../../../client/roster/activityText.ts';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useLandingMark } from '../../../client/launcher/useLandingMark.ts';
import { useMainAgent } from '../../../client/roster/useMainAgent.ts';
import { KitAgentItem } from '../../../platform/app-kit/rows/KitAgentItem.tsx';
import { formatRelativeTime } from '../../../platform/messages/relativeTime.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useConnectorLookup } from '../../../client/integrations/connectorLookup.ts';
import { isTeamBotSurface } from '../../../client/team/teamBotRules.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { dragSource, SidebarDragItem } from '../drag/dragItem.ts';
import { text } from './messages.ts';
import { useSidebar, useSidebarAgent } from '../sidebarContext.ts';
import { RenameField } from './RenameField.tsx';
import './row.css';
import { RowAvatar } from './RowAvatar.tsx';
import { AgentTitleTag, type RowDot, StatusDot, WorkIndicator } from './RowIndicators.tsx';
import { useTurnSettlementStatus } from './turnSettlement.ts';

const TeamBotChipPlain = lazyModule(() => import('../../../bots/team-bot/chips.tsx')).component(
  (module) => module.TeamBotChipPlain,
);

export type RowPlace = 'pinned' | 'listed' | 'hidden';

interface RowProps {
  place: RowPlace;
  /** Whether the Bot's chat is open. */
  isCurrent: boolean;
  isTabStop: boolean;
  /** Letting go of Control would open it. */
  isUnderCursor?: boolean;
  /** Shortcut that opens the Bot, shown in place of the time. */
  keys?: string | undefined;
  nowMs: number;
}

/** Follows its own Bot, so that nothing around it renders when that changes. The list handles its clicks and keys. */
export const SidebarAgentRow = memo(function SidebarAgentRow({
  agentId,
  ...props
}: RowProps & { agentId: string }) {
  const agent = useSidebarAgent(agentId);
  return agent && <Row agent={agent} {...props} />;
});

function Row({
  agent,
  place,
  isCurrent,
  isTabStop,
  isUnderCursor,
  keys,
  nowMs,
}: RowProps & { agent: AgentRow }) {
  const { id, lastActivityAt, currentActivity } = agent;
  const texts = useTexts();
  const lookUpConnector = useConnectorLookup();
  const { rows, state, bots } = useSidebar();
  const main = useMainAgent();
  const landingMark = useLandingMark(id);
  const name = useStoreSelector(rows, (all) => agentDisplayName(agent, all.rows, texts).name);
  const targetAgentName = useStoreSelector(
    rows,
    ({ agentsById }) => agentsById.get(currentActivity?.target ?? '')?.name,
  );
  const work = useTurnSettlementStatus(agent);
  const is = useStoreSelector(state.snapshots, ({ selectedIds, renaming, menu, dragged }) => ({
    selected: selectedIds.has(id),
    renaming: renaming?.kind === 'agent' && renaming.id === id,
    inMenu: menu?.kind === 'agent' && menu.id === id,
    dragged: dragged?.id === id,
  }));

  if (is.renaming)
    return (
      <div className="tamb-agent-item" data-selected={isCurrent || undefined}>
        <RowAvatar agent={agent} />
        <RenameField
          subject={{ kind: 'agent', id }}
          label={texts.say(text.botName)}
          name={name}
          onRename={(newName) => void bots.renameAgentFromSidebar(id, newName)}
        />
      </div>
    );

  const lastEntry = lastEntryPreviewText(agent.lastEntry, agent.lastMessagePreviewSource, texts);
  const activity =
    work === 'working' &&
    currentActivity &&
    formatActivityText(
      activityRecordOf(currentActivity, {
        connectorName: (service) => lookUpConnector(service).name,
        ...(targetAgentName && { targetAgentName }),
      }),
    );
  const isUnread = agent.hasUnread && work !== 'working';
  const dot: RowDot = agent.awaitingUserResponse ? 'blocked' : isUnread ? 'unread' : null;
  const itemOf = place === 'pinned' ? SidebarDragItem.pinnedTile : SidebarDragItem.agent;
  return (
    <KitAgentItem
      data-agent-id={id}
      {...landingMark}
      data-menu-open={is.inMenu || undefined}
      data-cycle-cursor={isUnderCursor || undefined}
      data-dragged={is.dragged || undefined}
      {...(place !== 'hidden' && dragSource(itemOf(id, name)))}
      aria-pressed={is.selected || undefined}
      tabIndex={isTabStop ? 0 : -1}
      avatar={<RowAvatar agent={agent} />}
      name={
        <>
          <bdi>{name}</bdi>
          {isTeamBotSurface(agent) && <TeamBotChipPlain bot={agent} />}
          {main.kind === 'known' && main.agentId === id && (
            <AgentTitleTag>{texts.say(text.main)}</AgentTitleTag>
          )}
        </>
      }
      preview={activity || lastEntry || texts.say(text.new)}
      isSelected={isCurrent}
      isUnread={isUnread}
      end={
        <>
          <span className="tamb-row-time">
            {keys ??
              (lastEntry !== '' &&
                lastActivityAt !== undefined &&
                formatRelativeTime(texts, lastActivityAt, { nowMs }))}
          </span>
          {dot === null && work !== 'idle' ? (
            <WorkIndicator work={work} size="row" />
          ) : (
            <StatusDot dot={dot} />
          )}
        </>
      }
    />
  );
}
