import { expect, test } from 'vitest';
import { chooseNextAgentAfterDeletion } from './nextAgentAfterDeletion.ts';
import { rowOfFields } from './rosterRows.ts';

test.each([
  ['the next Bot in the sidebar', 'a b c', 'b', 'b', 'c'],
  ['the Bot before, at the end', 'a b c', 'c', 'c', 'b'],
  ['no Bot that goes too', 'a b c', 'b', 'b c', 'a'],
  ['nothing after the last', 'a', 'a', 'a', null],
  ['the main Bot, when a hidden one goes', 'a b -c', '-c', '-c', 'b'],
])('a deletion selects %s', (_, ids, deletedId, deleting, want) => {
  const rows = ids.split(' ').map((id) => rowOfFields({ id, isHiddenFromSidebar: id.startsWith('-') }));
  const facts = { rows, deletedId, deletingIds: new Set(deleting.split(' ')), mainAgentId: 'b' };
  const next = chooseNextAgentAfterDeletion({ ...facts, sidebarOrder: (shown) => shown.map(({ id }) => id) });
  expect(next).toBe(want);
});
