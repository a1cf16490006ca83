import type { ReactNode } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { AnimatedBox } from '../../../platform/motion/AnimatedBox.tsx';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { SectionLabel } from '../sections/Sections.tsx';
import type { RenderAgent } from '../list/VirtualRows.tsx';
import { text } from '../sections/messages.ts';
import { useSidebarInteraction, useSidebar } from '../sidebarContext.ts';
import type { Glide } from '../sidebarState.ts';
import { dropTarget, SidebarDragItem } from './dragItem.ts';

/** The pinned Bots; during a drag, in the order that the drop would give them. */
export function PinGrid({
  pinnedIds,
  renderAgent,
  children,
}: {
  pinnedIds: readonly string[];
  renderAgent: RenderAgent;
  /** Threads of the pinned Bots, which follow all of the tiles. */
  children?: ReactNode;
}) {
  const say = useTranslate();
  const { state } = useSidebar();
  const previewed = useSidebarInteraction(({ previewedPins }) => previewedPins);
  const draggedId = useSidebarInteraction(({ dragged }) => dragged?.id);
  const glide = useSidebarInteraction((interaction) => interaction.glide);
  if (pinnedIds.length === 0) return null;
  const shownIds = previewed?.filter((id) => id === draggedId || pinnedIds.includes(id)) ?? pinnedIds;
  return (
    <div className="tamb-pinned-grid" {...dropTarget(SidebarDragItem.pinGrid())}>
      <SectionLabel>{say(text.pinned)}</SectionLabel>
      <div role="list" aria-label={say(text.pinned)}>
        {shownIds.map((id) => (
          <PinSlot key={id} agentId={id}>
            <PinGlide
              glide={glide?.id === id ? glide : null}
              isReducedMotion={prefersReducedMotion()}
              onDone={() => state.change({ glide: null })}
            >
              {renderAgent(id)}
            </PinGlide>
          </PinSlot>
        ))}
      </div>
      {children}
    </div>
  );
}

/** The slot of the dragged Bot keeps its place and shows nothing. */
function PinSlot({ agentId, children }: { agentId: string; children: ReactNode }) {
  const isVacant = useSidebarInteraction(({ dragged }) => dragged?.id === agentId);
  return (
    <div
      className="tamb-pinned-grid__tile-drop"
      role="listitem"
      data-pin-slot-id={agentId}
      data-vacant={isVacant || undefined}
    >
      {children}
    </div>
  );
}

interface PinGlideProps {
  glide: Glide | null;
  isReducedMotion: boolean;
  onDone(): void;
  children: ReactNode;
}

const PinGlide = ({ glide, isReducedMotion, onDone, children }: PinGlideProps) =>
  glide && !isReducedMotion ? (
    <AnimatedBox
      key={glide.nonce}
      initial={{ transform: `translate(${glide.x}px, ${glide.y}px) scale(1)` }}
      target={{ transform: 'none' }}
      transition={{ durationMs: 200, easing: 'cubic-bezier(0.3, 0.9, 0.2, 1)' }}
      onComplete={onDone}
    >
      {children}
    </AnimatedBox>
  ) : (
    children
  );
