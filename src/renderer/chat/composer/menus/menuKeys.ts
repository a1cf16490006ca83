import { clamp } from '../../../../foundation/clamp.ts';

export type MenuKeyAction<Row> =
  { kind: 'noop' | 'dismiss' } | { kind: 'state'; activeIndex: number } | { kind: 'select'; row: Row };

export function menuKeyAction<Row>(
  key: string,
  { activeIndex }: { activeIndex: number },
  rows: readonly Row[],
): MenuKeyAction<Row> {
  if (key === 'Escape') return { kind: 'dismiss' };
  const row = rows[clamp(activeIndex, 0, Math.max(0, rows.length - 1))];
  if (row === undefined) return { kind: 'noop' };
  if (key === 'Enter' || key === 'Tab') return { kind: 'select', row };
  if (key !== 'ArrowDown' && key !== 'ArrowUp') return { kind: 'noop' };
  const step = key === 'ArrowDown' ? 1 : -1;
  return { kind: 'state', activeIndex: (activeIndex + step + rows.length) % rows.length };
}
