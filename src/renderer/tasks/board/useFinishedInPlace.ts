import { useMemo, useState } from 'react';
import { threadKeyOf } from '../../client/activity/threadMarks.ts';
import type { BoardRow, TaskGroup } from '../board-rows/boardRows.ts';

/** What is finished while the pointer is on the list stays in its group until it leaves: the next one would come under it. */
export function useFinishedInPlace(current: readonly BoardRow[]) {
  const [isPointedAt, setPointedAt] = useState(false);
  const [groups] = useState(() => new Map<string, TaskGroup>());
  const rows = useMemo(() => {
    if (!isPointedAt) groups.clear();
    return current.map((row) => {
      const key = threadKeyOf({ agentId: row.agentId, taskId: row.task.id });
      if (row.group !== 'done') groups.set(key, row.group);
      return { ...row, group: groups.get(key) ?? row.group };
    });
  }, [current, isPointedAt, groups]);
  return {
    rows,
    pointerProps: {
      onPointerEnter: () => setPointedAt(true),
      onPointerLeave: () => setPointedAt(false),
    },
  };
}
