import { expect, test } from 'vitest';
import { type AgentRow, blankRow } from '../../client/roster/agentRow.ts';
import { type BarState, barCommandOf } from './barKeys.ts';
import { newChatCandidatesOf } from './candidates.ts';
import { newChatKeyAction, type PickerResult, type Recipient } from './recipients.ts';

const bot = (name: string, facts: Partial<AgentRow> = {}): AgentRow => ({
  ...blankRow(name),
  name,
  ...facts,
});
const ofTeam = { harness: 'temporal', visibility: 'team', teamId: 7 } as const;
const agents = [
  bot('Otis'),
  bot('Wren', { harness: 'temporal' }),
  bot('Room', { isGroup: true }),
  bot('Atlas', ofTeam),
  bot('Ledger', { ...ofTeam, viewerIsOwner: false, isHiddenFromSidebar: true }),
];
const rhys = { userId: 2, displayName: 'Rhys', email: '', isViewer: false };
const team = {
  groupChatTeamId: 7,
  isTeamBotSearchEnabled: true,
  teamMembers: [{ ...rhys, userId: 1, isViewer: true }, rhys],
};
const chip = (id: string): Recipient => ({ kind: 'agent', id, name: id, avatarDataUrl: null });
const person: Recipient = { kind: 'human', ...rhys };
const shown = (row: PickerResult) => {
  if (row.kind !== 'agent' && row.kind !== 'human') return row.kind;
  const name = row.kind === 'agent' ? row.agent.name : row.member.displayName;
  return row.isUnseatable ? `(${name})` : name;
};

test.each([
  ['nothing typed', [], '', {}, 'create-new create-group Otis Wren Atlas'],
  ['a part of names', [], 'T', {}, 'create Otis Atlas'],
  ['a whole name', [], ' ÖTIS ', {}, 'Otis'],
  ['the name of a chosen Bot', [chip('Otis')], 'otis', {}, ''],
  ['a query too short for team Bots', [], 'l', team, 'create Atlas'],
  ['a team Bot', [], 'le', team, 'create Ledger'],
  ['a chosen Bot of the box', [chip('Otis')], '', team, 'Wren (Atlas)'],
  ['someone who can’t join the chosen Bot', [chip('Otis')], 'rh', team, 'create (Rhys)'],
  ['a chosen Bot of the team', [chip('Atlas')], '', team, 'Wren (Otis) Rhys'],
  ['a chosen person', [person], 't', team, 'Atlas (Otis)'],
])('what the picker offers with %s', (_, recipients, query, options, rows) => {
  expect(newChatCandidatesOf(agents, recipients, query, options).map(shown).join(' ')).toBe(rows);
});

test.each<[Recipient[], string, string]>([
  [[], '', 'single'],
  [[person], '', 'add'],
  [[chip('Wren')], 'o', 'add'],
  [[chip('Wren')], '', 'single'],
  [[chip('Wren'), person], '', 'group'],
])('Enter with the recipients %j and the query "%s" gives “%s”', (recipients, query, outcome) => {
  const highlighted = { kind: 'agent', agent: bot('Otis') } as const;
  const action = newChatKeyAction({
    recipients,
    query,
    highlighted,
    isGroupMode: false,
    isGroupChatsEnabled: true,
  });
  expect(action.kind === 'commit' ? action.target.kind : action.kind).toBe(outcome);
});

test.each<[string, Partial<BarState>, object | null]>([
  ['Digit3', { selectable: [true, true] }, { kind: 'ignore' }],
  ['Digit3', {}, { kind: 'pick', index: 2 }],
  ['ArrowDown', {}, { at: 2 }],
  ['ArrowDown', { highlight: 2 }, { at: 'footer' }],
  ['ArrowUp', { highlight: 'footer' }, { at: 2 }],
  ['ArrowUp', {}, { at: 0 }],
  ['Backspace', {}, { kind: 'remove-last' }],
  ['Backspace', { query: 'a' }, null],
  ['Escape', { query: 'a' }, { kind: 'clear-query' }],
  ['Escape', { isNested: true }, { kind: 'leave-nested' }],
  ['Escape', { isListOpen: false }, { kind: 'close' }],
])('%s in the bar with %j gives %j', (key, state, command) => {
  const event = { key, code: key, ctrlKey: key === 'Digit3', metaKey: false, shiftKey: false, altKey: false };
  const bar = {
    query: '',
    chipCount: 1,
    isBusy: false,
    isListOpen: true,
    isNested: false,
    hasFooter: true,
    canAdd: true,
  };
  const found = barCommandOf(
    event,
    { ...bar, selectable: [true, false, true], highlight: 0, ...state },
    { isMac: false },
  );
  expect(found).toEqual(command && expect.objectContaining(command));
});
