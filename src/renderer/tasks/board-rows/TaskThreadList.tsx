import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import './board.css';
import type { BoardItem } from './boardRows.ts';
import { text } from './messages.ts';
import { PendingTaskRow } from './PendingTaskRow.tsx';
import type { Density } from './rowPieces.tsx';
import { TaskBoardRow } from './TaskBoardRow.tsx';
import { WaitingBotRow } from './WaitingBotRow.tsx';

const facesIn = (list: HTMLElement | null) => [
  ...(list?.querySelectorAll<HTMLElement>('.tamb-task-row__face') ?? []),
];

const rowIndexOf = (list: HTMLElement | null, target: EventTarget) =>
  facesIn(list).findIndex((face) => target instanceof Node && face.parentElement?.contains(target));

/** The board's headings and rows. Tab stops at one row, and the arrow keys go to the others. */
export function TaskThreadList({ items, density }: { items: readonly BoardItem[]; density: Density }) {
  const say = useTranslate();
  const list = useRef<HTMLDivElement>(null);
  const keys = items.filter(({ kind }) => kind !== 'status').map(({ key }) => key);
  const [focusedKey, setFocusedKey] = useState<string | null>(null);
  const tabStop = Math.max(0, keys.indexOf(focusedKey ?? ''));

  // A row that is finished or archived takes the focus away with it, so the row now in its place gets it.
  const focusedAt = useRef<number | null>(null);
  useLayoutEffect(() => {
    if (focusedAt.current === null || document.activeElement !== document.body) return;
    const faces = facesIn(list.current);
    (faces[focusedAt.current] ?? faces.at(-1))?.focus({ preventScroll: true });
  }, [items]);

  const onKeyDown = (event: KeyboardEvent) => {
    const faces = facesIn(list.current);
    const at = rowIndexOf(list.current, event.target);
    const to = { ArrowUp: at - 1, ArrowDown: at + 1, Home: 0, End: faces.length - 1 }[event.key];
    if (at < 0 || to === undefined || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    faces[to]?.focus();
  };
  return (
    <div
      ref={list}
      role="presentation"
      className="tamb-task-board"
      data-density={density}
      onKeyDown={onKeyDown}
      onFocus={({ target }) => {
        const at = rowIndexOf(list.current, target);
        if (at < 0) return;
        focusedAt.current = at;
        setFocusedKey(keys[at] ?? null);
      }}
      onBlur={({ target }) =>
        queueMicrotask(() => {
          if (target.isConnected && !list.current?.contains(document.activeElement)) focusedAt.current = null;
        })
      }
    >
      {items.map((item) => {
        if (item.kind === 'status') return <h2 key={item.key}>{say(text[item.status])}</h2>;
        const place = {
          density,
          isFirstInSection: item.isFirstInSection,
          isTabStop: item.key === keys[tabStop],
        };
        switch (item.kind) {
          case 'waiting':
            return <WaitingBotRow key={item.key} row={item.row} {...place} />;
          case 'pending':
            return <PendingTaskRow key={item.key} row={item.row} {...place} />;
          case 'task':
            return <TaskBoardRow key={item.key} row={item.row} {...place} />;
        }
      })}
    </div>
  );
}
