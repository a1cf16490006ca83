import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';

const keyHandled = createTaskBoundaryPolicy({ name: 'sidebar-number-key' });
/** How many rows from the top can be opened by a digit. */
export const NUMBERED_ROWS = 9;

let shown: readonly string[] | null = null;

/** To be called with the rows that show their numbers. The returned function is to be called once they no longer do. */
export function noteShownNumbers(agentIds: readonly string[]): () => void {
  shown = agentIds;
  return () =>
    // The digit key hides the numbers before it is handled.
    keyHandled.arm(() => {
      if (shown === agentIds) shown = null;
    });
}

/** The row that a digit leads to: the one that shows it, also when another has moved there meanwhile. */
export const rowOfNumber = (index: number, sidebarOrder: readonly string[]): string | undefined =>
  (shown ?? sidebarOrder)[index];
