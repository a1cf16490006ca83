import type { SidebarDragItem } from './dragItem.ts';

export interface DropEffects {
  setPinned(agentId: string, isPinned: boolean): void;
  reorderPins(agentIds: readonly string[]): void;
  /** Unpins them too. */
  assign(agentIds: readonly string[], sectionId: string): void;
  moveSection(sectionId: string, targetId: string): void;
  dropOutside(agentId: string): void;
}

export interface Drop {
  dragged: SidebarDragItem;
  target: SidebarDragItem | null;
  previewedPins: readonly string[] | null;
}

export function applyDrop(
  { dragged: { kind, id }, target, previewedPins }: Drop,
  effects: DropEffects,
): void {
  if (kind === 'section') {
    if (target?.kind === 'section' && target.id !== id) effects.moveSection(id, target.id);
  } else if (target === null) effects.dropOutside(id);
  else if (target.kind === 'section-body') effects.assign([id], target.id);
  else if (target.kind === 'agent-list' && kind === 'pinned-tile') effects.setPinned(id, false);
  else if (target.kind === 'pin-grid') {
    if (kind === 'agent') effects.setPinned(id, true);
    if (previewedPins) effects.reorderPins(previewedPins);
  }
}
