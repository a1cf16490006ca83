import {
  type ClipboardEvent,
  type KeyboardEvent,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { clamp } from '../../../foundation/clamp.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { wholeTextMark } from '../../platform/behaviours/selectWholeText.ts';
import { useReadingFocus } from '../../platform/behaviours/useReadingFocus.ts';
import { CHILD_LIMIT, type JsonRow, type JsonTreeState, ROOT_ID, untouchedTree } from './flatten.ts';
import './jsonTree.css';
import type { JsonRowCallbacks } from './JsonRowView.tsx';
import { renderJsonSlots, renderStagedRows } from './renderSlots.tsx';
import { PROBE_CHARACTERS } from './rowMeasurer.ts';
import { buildJsonSlots } from './slots.ts';
import { valueTextOf } from './rowTexts.ts';
import { selectedJsonText } from './selectedText.ts';
import { useJsonLayout } from './useJsonLayout.ts';
import { useSelectedRows } from './useSelectedRows.ts';

/** Each press on "more" shows this many times as many children. */
const MORE_FACTOR = 10;

interface JsonTreeViewProps {
  rows: readonly JsonRow[];
  name: string;
  /** Asks for the rows of the tree in another state. */
  onChange(state: JsonTreeState): void;
}

/** A JSON file as a tree. Only the rows near the view are elements. */
export function JsonTreeView({ rows, name, onChange }: JsonTreeViewProps) {
  const say = useTranslate();
  const scroller = useRef<HTMLDivElement>(null);
  const tree = useRef<HTMLDivElement>(null);
  useReadingFocus(tree, '[data-json-row]');
  const [state, setState] = useState(untouchedTree);
  const tellChange = useEffectEvent(onChange);
  useEffect(() => {
    if (state !== untouchedTree) tellChange(state);
  }, [state]);

  const [focusId, setFocusId] = useState(ROOT_ID);
  const selectedIds = useSelectedRows(tree);
  const focusIndex = useMemo(
    () =>
      Math.max(
        0,
        rows.findIndex(({ id }) => id === focusId),
      ),
    [rows, focusId],
  );
  const focusTargetId = rows[focusIndex]?.id ?? ROOT_ID;
  const keptIds = useMemo(() => [ROOT_ID, focusTargetId, ...selectedIds], [focusTargetId, selectedIds]);
  const { heights, layoutUnits, covering, staged, measurer, pageRows } = useJsonLayout(rows, {
    scroller,
    tree,
    keptIds,
  });

  const callbacks = useMemo<JsonRowCallbacks>(
    () => ({
      onFocusRow: setFocusId,
      onToggle: ({ id, isExpanded }) =>
        setState((before) => ({ ...before, expanded: new Map(before.expanded).set(id, !isExpanded) })),
      onShowMore: ({ containerId }) =>
        setState((before) => {
          const limit = (before.childLimits.get(containerId) ?? CHILD_LIMIT) * MORE_FACTOR;
          return { ...before, childLimits: new Map(before.childLimits).set(containerId, limit) };
        }),
    }),
    [],
  );

  const focusRow = (index: number) => {
    const { id } = rows[clamp(index, 0, rows.length - 1)]!;
    // It has to be drawn before it can take the focus.
    flushSync(() => setFocusId(id));
    const row = tree.current?.querySelector<HTMLElement>(`[data-json-row="${id}"]`);
    row?.focus({ preventScroll: true });
    row?.scrollIntoView({ block: 'nearest' });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const row = rows[focusIndex];
    if (!row || event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return;
    const isFoldable = row.kind === 'container' && row.childCount > 0;
    const isOpen = isFoldable && row.isExpanded;
    const steps: Record<string, number | undefined> = {
      ArrowDown: focusIndex + 1,
      ArrowUp: focusIndex - 1,
      PageDown: focusIndex + pageRows,
      PageUp: focusIndex - pageRows,
      Home: 0,
      End: rows.length - 1,
      ArrowRight: isOpen ? focusIndex + 1 : undefined,
      ArrowLeft: isOpen ? undefined : row.parentIndex,
    };
    const step = steps[event.key];
    const isPress = event.key === 'Enter' || event.key === ' ';
    if (step !== undefined) focusRow(step);
    else if (isPress && row.kind === 'more') callbacks.onShowMore(row);
    else if (isFoldable && (isPress || event.key === (isOpen ? 'ArrowLeft' : 'ArrowRight')))
      callbacks.onToggle(row);
    else return;
    event.preventDefault();
  };

  const onCopy = (event: ClipboardEvent) => {
    const copied = selectedJsonText(tree.current!, rows, (row) => {
      const label = row.kind === 'more' || row.name === null ? '' : `${row.name}: `;
      return label + valueTextOf(row, say);
    });
    if (copied === null) return;
    event.preventDefault();
    event.clipboardData.setData('text/plain', copied);
  };

  const slots = useMemo(() => buildJsonSlots(rows, covering, layoutUnits), [rows, covering, layoutUnits]);
  const { attachRow, attachProbe, attachStaged } = measurer;
  const { devicePixelRatio } = heights;
  return (
    <div ref={scroller} {...wholeTextMark} className="tamb-json" onCopy={onCopy}>
      <div ref={attachProbe} className="tamb-json__probe" aria-hidden>
        <span>{'0'.repeat(PROBE_CHARACTERS)}</span>
      </div>
      <div
        ref={tree}
        className="tamb-json-tree"
        role="tree"
        aria-label={say(text.jsonTree, { name })}
        dir="ltr"
        onKeyDown={onKeyDown}
      >
        {renderJsonSlots(slots, { devicePixelRatio, attachRow, callbacks, focusTargetId })}
      </div>
      {staged.length > 0 && (
        <div ref={attachStaged} className="tamb-json__staging" aria-hidden inert>
          {renderStagedRows(
            staged.flatMap((index) => rows[index] ?? []),
            callbacks,
          )}
        </div>
      )}
    </div>
  );
}
