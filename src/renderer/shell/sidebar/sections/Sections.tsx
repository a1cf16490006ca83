import { type ComponentProps, type ReactNode, useEffect } from 'react';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { AGENTS_SECTION_ID } from '../../../../foundation/model/bots/sidebarSections.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SidebarCollapse } from '../../../platform/SidebarCollapse.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { dragSource, dropTarget, SidebarDragItem } from '../drag/dragItem.ts';
import { RenameField } from '../row/RenameField.tsx';
import { useSidebarInteraction, useSidebar } from '../sidebarContext.ts';
import type { ListedSection } from '../list/sidebarContents.ts';
import { type RenderAgent, SidebarVirtualRow } from '../list/VirtualRows.tsx';
import { text } from './messages.ts';

export const sectionNameOf = ({ id, name }: { id: string; name: string }, texts: Texts): string =>
  id === AGENTS_SECTION_ID ? texts.say(text.otherBots) : name;

interface SectionHeaderProps extends ComponentProps<'button'> {
  label: string;
  count: number;
  isFolded: boolean;
  /** Whether the section can't be moved, renamed or removed. */
  isLocked?: boolean;
  hasUnread?: boolean;
}

const SectionHeader = ({
  label,
  count,
  isFolded,
  isLocked,
  hasUnread,
  ...attributes
}: SectionHeaderProps) => (
  <button
    type="button"
    className="tamb-agents-sidebar__section"
    aria-expanded={!isFolded}
    data-locked={isLocked || undefined}
    data-unread={(isFolded && hasUnread) || undefined}
    {...attributes}
  >
    <span>{label}</span>
    <Icon name="chevron-down" size="2xs" />
    {isFolded && <span className="tamb-agents-sidebar__count">{count}</span>}
  </button>
);

/** Over rows that can't be folded away. */
export const SectionLabel = ({ children }: { children: string }) => (
  <div className="tamb-agents-sidebar__section" aria-hidden>
    {children}
  </div>
);

export function UserSectionHeader({ section }: { section: ListedSection }) {
  const { id, isCollapsed, isSynthetic, agents } = section;
  const texts = useTexts();
  const { uiState, sidebarSections } = useClient();
  const { sections } = useSidebar();
  const isRenaming = useSidebarInteraction(
    ({ renaming }) => renaming?.kind === 'section' && renaming.id === id,
  );
  useEffect(() => (isRenaming ? sidebarSections.holdEdits() : undefined), [isRenaming, sidebarSections]);
  const label = sectionNameOf(section, texts);
  if (isRenaming)
    return (
      <div className="tamb-agents-sidebar__section">
        <RenameField
          subject={{ kind: 'section', id }}
          label={texts.say(text.name)}
          name={label}
          onRename={(name) => sections.rename(id, name)}
        />
      </div>
    );
  return (
    <SectionHeader
      {...dragSource(SidebarDragItem.section(id, label))}
      data-section-id={id}
      label={label}
      count={agents.length}
      isFolded={isCollapsed}
      isLocked={isSynthetic}
      hasUnread={agents.some(({ weight }) => weight > 0)}
      onClick={() => uiState.setSectionCollapsed(id, !isCollapsed)}
    />
  );
}

/** The whole of a section takes drops, so that a folded one does too. */
export const DroppableSection = ({
  id,
  label,
  children,
}: {
  id: string;
  label: string;
  children: ReactNode;
}) => (
  <div className="tamb-agents-list__section" {...dropTarget(SidebarDragItem.section(id, label))}>
    <div {...dropTarget(SidebarDragItem.sectionBody(id, label))}>{children}</div>
  </div>
);

interface LockedSectionProps {
  label: string;
  count: number;
  isFolded: boolean;
  isAboveDragShield?: boolean;
  onToggleFolded(): void;
  children: ReactNode;
}

export const LockedSidebarSection = ({
  label,
  count,
  isFolded,
  isAboveDragShield = false,
  onToggleFolded,
  children,
}: LockedSectionProps) => (
  <section className="tamb-agents-list__locked" aria-label={label}>
    <SectionHeader label={label} count={count} isFolded={isFolded} isLocked onClick={onToggleFolded} />
    <SidebarCollapse expanded={!isFolded} data-above-drag-shield={isAboveDragShield || undefined}>
      {children}
    </SidebarCollapse>
  </section>
);

interface HiddenBotsProps {
  agentIds: readonly string[];
  isDragActive: boolean;
  isFolded: boolean;
  renderAgent: RenderAgent;
  onToggleFolded(): void;
}

export function HiddenBotsSection({ agentIds, isDragActive, renderAgent, ...fold }: HiddenBotsProps) {
  const say = useTranslate();
  return (
    <LockedSidebarSection
      {...fold}
      label={say(text.hiddenBots)}
      count={agentIds.length}
      isAboveDragShield={isDragActive}
    >
      <div role="list">
        {!fold.isFolded &&
          agentIds.map((id) => <SidebarVirtualRow key={id}>{renderAgent(id)}</SidebarVirtualRow>)}
      </div>
    </LockedSidebarSection>
  );
}
