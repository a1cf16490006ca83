import { type RefObject, useEffect, useState } from 'react';
import { jsonRowAtPoint } from './rowAtPoint.ts';

/** The rows that hold the ends of the selection, or the caret. They must stay drawn, or the selection is lost. */
export function useSelectedRows(tree: RefObject<HTMLElement | null>): readonly string[] {
  const [ids, setIds] = useState<readonly string[]>([]);
  useEffect(() => {
    const onChange = () => {
      const element = tree.current;
      const selection = getSelection();
      const { anchorNode, focusNode } = selection ?? {};
      const isWithin = element && anchorNode && focusNode && element.contains(anchorNode);
      const ends = isWithin
        ? [
            jsonRowAtPoint(element, anchorNode, selection?.anchorOffset ?? 0),
            jsonRowAtPoint(element, focusNode, selection?.focusOffset ?? 0),
          ]
        : [];
      const next = ends.flatMap((place) => (typeof place === 'object' ? place.rowId : []));
      setIds((before) => (before.join() === next.join() ? before : next));
    };
    document.addEventListener('selectionchange', onChange);
    return () => document.removeEventListener('selectionchange', onChange);
  }, [tree]);
  return ids;
}
