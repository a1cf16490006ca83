import { expect, test } from 'vitest';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { summarizeAgentComms } from './agentComms.ts';
import { collectAutomationChanges } from './automationChanges.ts';
import type { FoldOptions } from './foldOptions.ts';
import { createRowModel } from './rowModel.ts';
import {
  file,
  NOON,
  prompt,
  question,
  reply,
  routineEvent,
  sent,
  TABLE_TEXT,
  toolCall,
} from './testing/sampleEntries.ts';
import { formatTranscriptTimestamp, orderByTimestamp } from './timestamps.ts';
import { rowKeyOf } from './transcriptRow.ts';
import { placeUnreadDivider } from './unreadDivider.ts';

const base: FoldOptions = { translate: texts.get(), today: new Date(NOON) };
const rowsOf = (entries: readonly TranscriptEntry[], options: Partial<FoldOptions> = {}) =>
  createRowModel().fold(entries, { ...base, ...options }).rows;

const at = (hours: number) => ({ timestampMs: NOON + hours * HOUR_MS });
const comm = (id: string, more = {}) => prompt(id, { fromAgent: { id: 'p', name: 'Pia' }, ...more });
const app = (id: string, toolCallId = id): TranscriptEntry => ({
  id,
  toolCallId,
  kind: 'mcp-app',
  resourceUri: 'u',
  serverIdentifier: 's',
});
const launch = (id: string) => sent(id, { type: 'mivren-agent', bcId: id });
const approval = (id: string) => sent(id, { type: 'auto-review-approval' });
const page = (id: string, field: string) =>
  sent(id, { type: 'canvas', [field]: { locator: { canvasId: 'c' } } });

test.each<[string, TranscriptEntry[], Partial<FoldOptions>, string]>([
  [
    'a pause',
    [reply('a', at(0)), reply('b', at(0.9)), reply('c', at(1.8)), reply('d', at(3))],
    {},
    'a:timestamp a b c d:timestamp d',
  ],
  ['the entry before the window', [reply('a', at(0))], { precedingTimestampMs: NOON - 1 }, 'a'],
  [
    'a call',
    [reply('a', at(0)), sent('b', { type: 'phone-call' }, at(0))],
    {},
    'a:timestamp a b:timestamp b',
  ],
  ['a time that no date holds', [reply('a', { timestampMs: 1e300 })], {}, 'a'],
  ['twins', [reply('a'), reply('a'), reply('a', { seq: 2 })], {}, 'a a@2'],
  [
    'agents talking',
    [comm('a'), comm('b', at(0)), comm('c', at(5))],
    { unreadBoundaryAt: NOON },
    'b:timestamp unread-divider a:agent-comm',
  ],
  [
    'own words, which are no news',
    [prompt('a', at(0)), reply('b', at(0)), reply('c', at(0))],
    { unreadBoundaryAt: 0 },
    'a:timestamp a unread-divider b c',
  ],
  [
    'routines',
    [routineEvent('a'), routineEvent('b'), reply('c'), routineEvent('d')],
    {},
    'a:routine-events c d',
  ],
  [
    'attachments',
    [file('a', 'n'), file('b', 'n'), file('c', 'm'), toolCall('t'), file('d', 'm')],
    {},
    'a:attachment-group c d',
  ],
  [
    'launches',
    [launch('a'), launch('b'), launch('c')],
    { groupsCloudAgentRuns: true, rendersCloudAgentPeers: true, cloudAgentPeerIds: ['a'] },
    'b:cloud-agents',
  ],
  ['apps', [app('a'), app('b', 'c'), app('c')], { rendersMcpApps: true }, 'a c'],
  ['approvals', [approval('a'), toolCall('t'), approval('b'), reply('c'), approval('d')], {}, 'a c d'],
  ['pages', [page('a', 'link'), page('b', 'target'), page('c', 'link')], { rendersPageWidgets: true }, 'b c'],
  ['a table', [reply('a', {}, TABLE_TEXT)], {}, 'a a:run:1 a:run:2'],
  ['a card with a lead', [sent('a', { type: 'user-form', content: 'Fill this in' })], {}, 'a:prompt a'],
])('rows of %s', (_name, entries, options, keys) => {
  expect(rowsOf(entries, options).map(rowKeyOf).join(' ')).toBe(keys);
});

test('a request is a card only while it is open, and only for the person it is meant for', () => {
  const ask = (id: string, status: string, authId = 'me') =>
    sent(id, { type: 'local-tool-permission', ask: { status } }, { targeted: { forUser: { authId } } });
  const entries = [
    ask('a', 'pending'),
    ask('b', 'denied'),
    ask('c', 'pending', 'other'),
    question('d', { respondedValue: 'a', respondedValueEchoed: true }),
    sent('e', { type: 'novel' }),
  ];
  const states = rowsOf(entries, { groupChatViewer: { authId: 'me' } }).map(
    (row) => row.kind === 'entry' && (row.oneLineState ?? row.isElevatedCard),
  );
  expect(states).toEqual([true, 'outcome', 'waiting', 'prompt', undefined]);
});

test.each([1, 2, 3, 4, 5, 6])(
  'any series of changes gives the rows of a full fold, and keeps those that stay (seed %i)',
  (seed) => {
    let state = seed;
    const pick = (count: number) => (state = (state * 48271) % 2147483647) % count;
    const makers: ((id: string) => TranscriptEntry)[] = [
      prompt,
      reply,
      reply,
      reply,
      question,
      toolCall,
      comm,
      comm,
      routineEvent,
      routineEvent,
      app,
      launch,
      approval,
      approval,
      (id) => file(id, `n${pick(2)}`),
      (id) => file(id, 'n0'),
      (id) => reply(id, {}, TABLE_TEXT),
      (id) => page(id, pick(2) ? 'link' : 'target'),
      (id) => sent(id, { type: 'email-draft', content: 'Look' }, { batchId: `b${pick(9)}` }),
      (id) => comm(id, { fromAgent: { id: `e${pick(300)}`, kind: 'cloud-agent' } }),
    ];
    const some = () =>
      Array.from({ length: pick(3) }, () => ({
        ...makers[pick(makers.length)]!(`e${pick(300)}`),
        ...(pick(6) > 0 && at(pick(40) / 10)),
      }));

    const model = createRowModel();
    const options: FoldOptions = {
      ...base,
      unreadBoundaryAt: NOON + 3.4 * HOUR_MS,
      groupsCloudAgentRuns: true,
      rendersCloudAgentPeers: seed % 2 === 0,
      rendersMcpApps: true,
      rendersPageWidgets: true,
      isTimestampOrdered: seed === 6,
    };
    let entries: TranscriptEntry[] = [];
    for (let step = 0; step < 700; step++) {
      const place = [0, entries.length, pick(entries.length + 1)][pick(3)]!;
      entries = entries.toSpliced(place, pick(entries.length > 25 ? 5 : 2), ...some());
      const edge = { ...options, precedingTimestampMs: step % 20 < 10 ? null : NOON };
      const { rows, previousRows, changed } = model.fold(entries, edge);
      expect(JSON.stringify(rows)).toBe(JSON.stringify(rowsOf(entries, edge)));
      const rebuilt = previousRows.toSpliced(
        changed.from,
        changed.previousTo - changed.from,
        ...rows.slice(changed.from, changed.to),
      );
      expect(rebuilt.length === rows.length && rebuilt.every((row, index) => row === rows[index])).toBe(true);
    }
  },
);

test('rows keep their objects when the end grows, history arrives, or all is folded anew', () => {
  const entries = [
    reply('a', at(0)),
    comm('b'),
    routineEvent('c'),
    routineEvent('d'),
    file('e', 'n'),
    file('f', 'n'),
    reply('g', {}, TABLE_TEXT),
    question('h'),
    reply('i'),
  ];
  const model = createRowModel();
  const first = model.fold(entries, base);
  expect(model.fold([...entries], base)).toBe(first);
  const lostBy = (next: TranscriptEntry[], options = base) => {
    const { rows, previousRows } = model.fold(next, options);
    return previousRows.filter((row) => !rows.includes(row)).map(rowKeyOf);
  };
  const grown = entries.with(-1, reply('i', {}, 'more'));
  const longer = [reply('old', at(-0.1)), ...grown];
  expect(lostBy(grown)).toEqual(['i']);
  expect(lostBy(longer)).toEqual(['a:timestamp']);
  expect(lostBy(longer, { ...base, unreadBoundaryAt: 0 })).toEqual([]);
});

test.each([
  ['inside the window', NOON, [], 1],
  ['before the window, by the server’s count', 0, [], 12],
  ['before the window, with cloud agents that may be in that count', 0, null, null],
])('counts new messages after a boundary %s', (_name, boundaryAt, cloudAgentPeerIds, count) => {
  const entries = [reply('a', at(0)), prompt('b', at(0.1)), reply('c', at(0.2), TABLE_TEXT)];
  const unreadAnchor = { kind: 'at', entryId: 'x', newerRows: 12 } as const;
  const rows = rowsOf(entries, { unreadBoundaryAt: boundaryAt });
  expect(
    placeUnreadDivider(rows, { entries, boundaryAt, unreadAnchor, cloudAgentPeerIds })?.newMessageCount,
  ).toBe(count);
});

test('ordering by time keeps attachments with their message and untimed entries in their place', () => {
  const ordered = orderByTimestamp([
    reply('a', at(2)),
    reply('b'),
    { ...file('c', 'n'), ...at(9) },
    prompt('d', { clientNonce: 'n', ...at(1) }),
  ]);
  expect(ordered.map(({ id }) => id)).toEqual(['c', 'd', 'a', 'b']);
  expect(orderByTimestamp(ordered)).toBe(ordered);
});

test.each([
  [0, 'Today 12:00 PM'],
  [-24, 'Yesterday 12:00 PM'],
  [-48, 'Mon, Jun 8 12:00 PM'],
  [-24 * 365, 'Jun 10, 2025 12:00 PM'],
])('the time label at %i hours from now is “%s”', (hours, label) => {
  expect(
    formatTranscriptTimestamp(base.translate, at(hours).timestampMs, base.today).replace(/\s/g, ' '),
  ).toBe(label);
});

test('summaries of exchanges and of routine changes', () => {
  const to = (id: string, kind?: string) => prompt(id, { toAgent: { id, name: id, kind } });
  const said = (...messages: TranscriptEntry[]) => summarizeAgentComms(messages);
  expect([
    said(comm('a')),
    said(to('x'), to('y', 'cloud-agent')),
    said(to('x'), comm('a')),
    said(to('x'), to('x')),
  ]).toMatchObject([
    { kind: 'single', direction: 'inbound', peer: { name: 'Pia' } },
    { kind: 'fanout', peers: [{ kind: 'agent' }, { kind: 'cloud-agent' }] },
    { kind: 'thread', messageCount: 2, peers: [{ name: 'x' }, { name: 'Pia' }] },
    { kind: 'thread', messageCount: 2, peers: [{ name: 'x' }] },
  ]);
  expect(
    collectAutomationChanges([routineEvent('a', 'r', 'created'), routineEvent('b', 's'), routineEvent('c')]),
  ).toEqual([
    { action: 'created', routines: [{ automationId: 'r', automationName: 'c' }] },
    { action: 'updated', routines: [{ automationId: 's', automationName: 'b' }] },
  ]);
});
