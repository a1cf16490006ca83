import { AGENTS_SECTION_ID } from '../../../../foundation/model/bots/sidebarSections.ts';
import { botShareLinkOf } from '../../../../foundation/model/links/referenceLinks.ts';
import { type AgentRow, canRename, isOwn } from '../../../client/roster/agentRow.ts';
import { mustAlwaysShow } from '../../../client/roster/teamFacts.ts';
import { useMainAgent } from '../../../client/roster/useMainAgent.ts';
import { shareAudienceOf } from '../../../client/team/teamBotRules.ts';
import { usePinnedAgents } from '../../../client/ui-state/useUiState.ts';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { KitDevBadge } from '../../../platform/app-kit/status/status.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { canDelete } from '../actions/botActions.ts';
import { canBeMain } from '../../../client/roster/mainAgent.ts';
import { PinToggleMenuItem } from '../../../settings-rows/bot/PinToggleMenuItem.tsx';
import { MountItem } from '../../desktop-mount/MountItem.tsx';
import { moveBeside } from '../drag/pinOrder.ts';
import { text as actionText } from '../actions/messages.ts';
import { text as sectionText } from '../sections/messages.ts';
import { useSidebar } from '../sidebarContext.ts';
import { useSidebarSections } from '../sections/useSidebarSections.ts';
import { ActionItem } from './ActionItem.tsx';
import { text } from './messages.ts';
import { MoveToSectionItems } from './MoveToSection.tsx';

/** Actions that exist in development only. */
export interface DeveloperActions {
  onShowFullConversation?(agentId: string): void;
  onShowAsyncTasks?(agentId: string): void;
  onOpenOrvoBotHarness?(agentId: string): void;
}

export interface RowMenuProps {
  agent: AgentRow;
  /** The row's Bot alone, or all selected ones. */
  targets: readonly AgentRow[];
}

export function RowMenuItems({
  agent,
  targets,
  shownPins,
  developer,
}: RowMenuProps & { shownPins: readonly string[]; developer: DeveloperActions | undefined }) {
  const say = useTranslate();
  const { bots, state } = useSidebar();
  const { id, hasUnread, isHiddenFromSidebar } = agent;
  const link = shareAudienceOf(agent) === 'shared' || agent.sharedWithOthers ? botShareLinkOf(id) : null;
  return (
    <>
      <KitMenu.Section>
        <ActionItem icon="link-external" onSelect={() => bots.popOut(id)}>
          {say(text.openInWindow)}
        </ActionItem>
        <MountItem agent={agent} />
        <ActionItem icon={hasUnread ? 'bell' : 'bell-dot'} onSelect={() => bots.setUnread(id, !hasUnread)}>
          {say(hasUnread ? text.markRead : text.markUnread)}
        </ActionItem>
        {canRename(agent) && (
          <ActionItem
            icon="pencil"
            trailing="F2"
            onSelect={() => state.change({ renaming: { kind: 'agent', id } })}
          >
            {say(text.rename)}
          </ActionItem>
        )}
        <MainBotItem agent={agent} />
      </KitMenu.Section>
      {!isHiddenFromSidebar && (
        <KitMenu.Section>
          <PinItems agentId={id} shownPins={shownPins} />
          <MoveItem targets={targets} />
          <ActionItem icon="check-circle" onSelect={() => state.toggleSelected(id)}>
            {say(state.snapshots.get().selectedIds.has(id) ? text.deselect : text.select)}
          </ActionItem>
        </KitMenu.Section>
      )}
      <KitMenu.Section>
        {link !== null && (
          <ActionItem icon="link" onSelect={() => bots.copy(link)}>
            {say(text.copyLink)}
          </ActionItem>
        )}
        <ActionItem icon="copy" onSelect={() => bots.copy(id)}>
          {say(text.copyConversationId)}
        </ActionItem>
        {developer && <DeveloperItems agentId={id} actions={developer} />}
      </KitMenu.Section>
      {!mustAlwaysShow(agent) && (
        <KitMenu.Section>
          <VisibilityItem agent={agent} targets={targets} />
          {canDelete(agent) && <DeleteItem targets={targets.filter(canDelete)} />}
        </KitMenu.Section>
      )}
    </>
  );
}

function useMainAgentId(): string | null {
  const pointer = useMainAgent();
  return pointer.kind === 'known' ? pointer.agentId : null;
}

function MainBotItem({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { bots, rows } = useSidebar();
  const isMain = useMainAgentId() === agent.id;
  if (agent.isGroup || !isOwn(agent)) return null;
  const others = rows.get().rows.filter((row) => row.id !== agent.id && canBeMain(row));
  const held = (isMain ? others.length === 0 : !canBeMain(agent)) && {
    heldReason: say(text.mainNeedsServer),
  };
  return isMain ? (
    <ActionItem icon="arrow-swap" {...held} onSelect={() => bots.replaceMain(agent, others)}>
      {say(text.replace)}
    </ActionItem>
  ) : (
    <ActionItem icon="star" {...held} onSelect={() => bots.makeMain(agent.id)}>
      {say(text.makeMain)}
    </ActionItem>
  );
}

/** The steps do for the keyboard what a drag does for the mouse. */
function PinItems({ agentId, shownPins }: { agentId: string; shownPins: readonly string[] }) {
  const say = useTranslate();
  const { pinnedIds, setPinned, reorderPins } = usePinnedAgents('menu');
  const place = shownPins.indexOf(agentId);
  const [above, below] = place < 0 ? [] : [shownPins[place - 1], shownPins[place + 1]];
  const move = (id: string, side: 'before' | 'after') =>
    reorderPins(moveBeside(pinnedIds, agentId, { id, side }) ?? pinnedIds);
  return (
    <>
      <PinToggleMenuItem isPinned={place >= 0} onSelect={() => setPinned(agentId, place < 0)} />
      {above && (
        <ActionItem icon="arrow-up" onSelect={() => move(above, 'before')}>
          {say(text.moveUp)}
        </ActionItem>
      )}
      {below && (
        <ActionItem icon="arrow-down" onSelect={() => move(below, 'after')}>
          {say(text.moveDown)}
        </ActionItem>
      )}
    </>
  );
}

export function MoveTargetsItems({
  targets,
  isCurrentShown,
}: Pick<RowMenuProps, 'targets'> & { isCurrentShown: boolean }) {
  const { sections: actions } = useSidebar();
  const sections = useSidebarSections().sections ?? [];
  const ids = targets.map(({ id }) => id);
  const home = sections.find(({ agentIds }) => ids.every((id) => agentIds.includes(id)));
  return (
    <MoveToSectionItems
      sections={sections}
      currentSectionId={isCurrentShown ? (home?.id ?? AGENTS_SECTION_ID) : null}
      batchCount={ids.length}
      onMoveToSection={(sectionId) => actions.assign(ids, sectionId)}
      onMoveToNewSection={() => actions.create(ids)}
    />
  );
}

function MoveItem({ targets }: Pick<RowMenuProps, 'targets'>) {
  const say = useTranslate();
  return (
    <KitMenu.SubMenu>
      <KitMenu.SubMenuTrigger leading={<Icon name="folder" />}>
        {say(sectionText.moveTo)}
      </KitMenu.SubMenuTrigger>
      <KitMenu.SubMenuContent>
        <MoveTargetsItems targets={targets} isCurrentShown={targets.length === 1} />
      </KitMenu.SubMenuContent>
    </KitMenu.SubMenu>
  );
}

const developerItems = [
  { action: 'onShowFullConversation', icon: 'list-bullets', label: text.fullConversation },
  { action: 'onShowAsyncTasks', icon: 'clock', label: text.asyncTasks },
  { action: 'onOpenOrvoBotHarness', icon: 'link-external', label: text.harness },
] as const;

function DeveloperItems({ agentId, actions }: { agentId: string; actions: DeveloperActions }) {
  const say = useTranslate();
  return developerItems.map(
    ({ action, icon, label }) =>
      actions[action] && (
        <ActionItem key={action} icon={icon} label={say(label)} onSelect={() => actions[action]?.(agentId)}>
          <KitDevBadge>{say(label)}</KitDevBadge>
        </ActionItem>
      ),
  );
}

function VisibilityItem({ agent, targets }: RowMenuProps) {
  const say = useTranslate();
  const { bots } = useSidebar();
  if (agent.isHiddenFromSidebar)
    return (
      <ActionItem icon="eye" onSelect={() => bots.setHidden([agent], false)}>
        {say(text.show)}
      </ActionItem>
    );
  if (!isOwn(agent) && targets.length === 1)
    return (
      <ActionItem icon="minus-circle" onSelect={() => bots.setHidden([agent], true)}>
        {say(text.remove)}
      </ActionItem>
    );
  const hideable = targets.filter((target) => !mustAlwaysShow(target));
  return (
    <ActionItem icon="eye-slash" onSelect={() => bots.setHidden(hideable, true)}>
      {say(text.hide, { batchCount: hideable.length })}
    </ActionItem>
  );
}

function DeleteItem({ targets }: Pick<RowMenuProps, 'targets'>) {
  const say = useTranslate();
  const { bots } = useSidebar();
  const mainId = useMainAgentId();
  return (
    <ActionItem
      icon="trash"
      tone="danger"
      {...(targets.some(({ id }) => id === mainId) && { heldReason: say(actionText.mainStays) })}
      onSelect={() => bots.requestDelete(targets)}
    >
      {say(text.delete, { batchCount: targets.length })}
    </ActionItem>
  );
}
