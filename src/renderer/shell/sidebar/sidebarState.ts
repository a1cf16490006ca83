import { type Cell, createCell } from '../../../foundation/resources/cell.ts';
import type { Point } from '../../platform/ui-kit/menu/contextMenuAnchor.ts';
import type { SidebarDragItem } from './drag/dragItem.ts';

/** A Bot's row, or the header of a section. */
export interface Subject {
  kind: 'agent' | 'section';
  id: string;
}

export type MenuRequest = (Subject | { kind: 'new' } | { kind: 'move-selected' }) & { at: Point };

/** A tile that has just been pinned starts this far from its place. */
export interface Glide extends Point {
  id: string;
  nonce: number;
}

/** What the user is in the middle of. None of it outlasts the sidebar. */
export interface SidebarInteraction {
  /** Marked for one action on all of them; not the open chat. */
  selectedIds: ReadonlySet<string>;
  /** The row that the keyboard was on last. */
  focusedId: string | null;
  renaming: Subject | null;
  menu: MenuRequest | null;
  dragged: SidebarDragItem | null;
  /** The pins as they would be after the drop. */
  previewedPins: readonly string[] | null;
  glide: Glide | null;
}

export interface SidebarState {
  snapshots: Cell<SidebarInteraction>;
  change(fields: Partial<SidebarInteraction>): void;
  toggleSelected(agentId: string): void;
  clearSelection(): void;
}

export function createSidebarState(): SidebarState {
  const snapshots = createCell<SidebarInteraction>(
    {
      selectedIds: new Set(),
      focusedId: null,
      renaming: null,
      menu: null,
      dragged: null,
      previewedPins: null,
      glide: null,
    },
    { name: 'sidebar' },
  );
  const change: SidebarState['change'] = (fields) => snapshots.update((before) => ({ ...before, ...fields }));
  return {
    snapshots,
    change,
    toggleSelected: (agentId) =>
      change({ selectedIds: snapshots.get().selectedIds.symmetricDifference(new Set([agentId])) }),
    clearSelection() {
      if (snapshots.get().selectedIds.size > 0) change({ selectedIds: new Set() });
    },
  };
}
