import { createStoreFamily } from '../src/renderer/platform/stores/storeFamily.ts';
import { checkRatio } from './ratio.ts';

interface Row {
  id: number;
  title: string;
  unread: number;
}

/** The time of one update, when every row of the family is followed and each gets its own updates in turn. */
function updateNs(rowCount: number, updates: number): number {
  const rows = createStoreFamily({ initial: (id: number): Row => ({ id, title: `Bot ${id}`, unread: 0 }) });
  let told = 0;
  rows.snapshots.subscribe(() => told++);
  for (let id = 0; id < rowCount; id++) rows.member(id).subscribeCommits(() => told++);
  told = 0;
  const beganAt = performance.now();
  for (let turn = 0; turn < updates; turn++)
    rows.member(turn % rowCount).update((row) => ({ ...row, unread: row.unread + 1 }));
  const tookMs = performance.now() - beganAt;
  if (told !== updates) throw new Error(`${updates} updates were told ${told} times`);
  return (tookMs * 1e6) / updates;
}

// In turns, so that whatever else the machine does slows both alike. The first rounds warm up.
const rounds = Array.from({ length: 15 }, () => ({
  few: updateNs(10, 50_000),
  many: updateNs(1000, 50_000),
}));
const measured = rounds.slice(3);
// An update that went through all rows would cost a hundred times as much.
checkRatio(
  'an update among 1,000 rows, and among 10',
  'ns',
  measured.map(({ many }) => many),
  measured.map(({ few }) => few),
  3,
);
