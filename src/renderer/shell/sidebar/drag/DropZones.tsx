import type { ReactNode, Ref } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { useSidebarInteraction } from '../sidebarContext.ts';
import './drag.css';
import { dropTarget, SidebarDragItem } from './dragItem.ts';
import { text } from './messages.ts';

/** The shield keeps the rows from lighting up under a drag. */
export const SidebarAgentListZone = ({
  isDragActive,
  ref,
  children,
}: {
  isDragActive: boolean;
  ref: Ref<HTMLDivElement>;
  children: ReactNode;
}) => (
  <div ref={ref} className="tamb-agents-list__rows" {...dropTarget(SidebarDragItem.agentList())}>
    {children}
    {isDragActive && <span aria-hidden data-drag-shield="" />}
  </div>
);

/** Lies over the top of the sidebar while a row is dragged: there may be no pins yet, or they are scrolled far away. */
export function PinDropZone() {
  const say = useTranslate();
  const isOffered = useSidebarInteraction(({ dragged }) => dragged?.kind === 'agent');
  return (
    <div
      className="tamb-pinned-grid__empty"
      aria-hidden
      data-offered={isOffered || undefined}
      {...dropTarget(SidebarDragItem.pinGridEmpty())}
    >
      <Icon name="pin" size="xs" />
      <span>{say(text.dropToPin)}</span>
    </div>
  );
}
