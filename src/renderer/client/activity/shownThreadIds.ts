import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

/** What stands under one Bot's row. */
export interface RowsUnderBot {
  pendingNonces: readonly string[];
  taskIds: readonly string[];
}

export type SidebarThreadRows = ReadonlyMap<string, RowsUnderBot>;

/** Written by code that loads late; read by the list, for its heights, and by the keys that walk it. */
export function createShownThreadIds() {
  const rows = createCell<SidebarThreadRows>(new Map(), { name: 'sidebar-thread-rows' });
  return {
    sidebarThreadRowSnapshots: rows as CellView<SidebarThreadRows>,
    noteSidebarThreadRows: (shown: SidebarThreadRows) => rows.set(shown),
  };
}
