import { expect, test } from 'vitest';
import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import type { OutlineRow } from '../../../contracts/coordinator/methods/transcripts.ts';
import { attachCloudAgentArtifacts, buildAgentExchangeRows } from '../exchange/cloudAgentExchange.ts';
import { agentExchangeEntries } from '../exchange/exchangeEntries.ts';
import { entryTextOf } from '../rows/entryTraits.ts';
import { cloudAgentRunIdsOf } from './launches.ts';
import { parsePullRequestUrl, pullRequestCandidatesOf } from './pullRequestCandidates.ts';

const RUN = 'ks-3f2b8c1e-5a47-4d09-9b6e-7c1d2e8f4a50';
const launch = (bcId: string, title = ''): TranscriptEntry => ({
  kind: 'send-message',
  id: `launch ${bcId}`,
  message: { type: 'mivren-agent', bcId, title },
});
const say = (content: string, richText?: object): TranscriptEntry => ({
  kind: 'message',
  id: content,
  role: 'user',
  content,
  ...(richText && { richText: JSON.stringify(richText) }),
});
const pull = (number: number) => `https://github.com/a/b/pull/${number}`;

test('each run of a chat counts once, and linked ones only when asked for', () => {
  const entries = [
    launch('b'),
    say(`see **https://www.mivren.example/agents/${RUN}**.`),
    launch('a'),
    launch('b'),
  ];
  expect(cloudAgentRunIdsOf(entries, false)).toEqual(['b', 'a']);
  expect(cloudAgentRunIdsOf(entries, true)).toEqual(['b', RUN, 'a']);
});

test.each([
  [pull(7), 7],
  ['http://www.github.com/a/b/pull/7/files', 7],
  ['https://stellun.example/codebase/a/b/pull/3', 3],
  [pull(0), undefined],
  ['ftp://github.com/a/b/pull/7', undefined],
  ['https://example.com/a/b/pull/7', undefined],
])('%s is pull request %s', (url, prNumber) => {
  expect(parsePullRequestUrl(url)?.prNumber).toBe(prNumber);
});

test('a pull request has the place of its newest mention and the words of its best source', () => {
  const reference = { type: 'prReference', attrs: { prNumber: 2, title: 'Two', url: pull(2) } };
  const doc = { type: 'doc', content: [{ type: 'paragraph', content: [reference] }] };
  const info = { bcId: 'run', name: 'One', prNumber: 1, prUrl: '', prState: 'open' } as CloudAgentInfo;
  const none = { ...info, bcId: 'idle', prNumber: null };
  const entries = [launch('idle'), launch('run'), say('older', doc), say(pull(2)), say(pull(1))];
  expect(pullRequestCandidatesOf(entries, [none, info])).toEqual([
    { prNumber: 1, title: 'One', url: null, state: 'open' },
    { prNumber: 2, title: 'Two', url: pull(2) },
  ]);
});

test('a pull request is found wherever it stands in a sentence, and told from its namesake elsewhere', () => {
  const other = 'https://github.com/a/other/pull/1';
  const entries = [
    `Look at ${pull(1)}.`,
    `\`${pull(2)}\`, **${pull(3)}**: why?`,
    `(${other}، ${pull(1)}/files)`,
    `„${pull(4)}“, «${pull(5)}»`,
  ];
  const urls = pullRequestCandidatesOf(
    entries.map((words) => say(words)),
    [],
  ).map(({ url }) => url);
  expect(urls).toEqual([pull(4), pull(5), other, `${pull(1)}/files`, pull(2), pull(3)]);
});

const [bot, run] = [
  { kind: 'agent', id: 'bot', name: 'Pip' },
  { kind: 'cloud-agent', id: 'run', name: 'Tidy' },
];
const spoken = (author: typeof bot, content: string): SendMessageEntry => ({
  kind: 'send-message',
  id: content,
  author,
  message: { type: 'text', content },
});
const turn = (number: number, kind: OutlineRow['kind'], text: string): OutlineRow => ({
  id: text,
  kind,
  text,
  turn: number,
});
const linesOf = (rows: readonly SendMessageEntry[]) =>
  rows.map((row) => `${row.author?.id} ${entryTextOf(row)}${row.cloudAgentWake ? ' (woken)' : ''}`);

test('a Bot’s messages with a run are merged with the run’s own turns, without repeats', () => {
  const base = [spoken(bot, 'Faster?'), spoken(run, 'Done'), spoken(bot, 'Thanks')];
  const turns = [
    turn(0, 'human', 'Tidy up'),
    turn(0, 'assistant', 'Looking'),
    turn(1, 'human', 'Faster?'),
    turn(1, 'assistant', 'Thinking aloud'),
    turn(1, 'sent', 'Done'),
    { ...turn(2, 'wake', 'Review'), wake: { source: 'github' as const } },
    turn(2, 'assistant', 'Fixed the review'),
  ];
  const rows = buildAgentExchangeRows(base, run!, turns);
  expect(linesOf(rows)).toEqual([
    'bot Tidy up',
    'run Looking',
    'bot Faster?',
    'run Done',
    'run Fixed the review (woken)',
    'bot Thanks',
  ]);
  expect(rows[4]?.cloudAgentWake?.source).toBe('github');
  const answer = { ...spoken(run, 'Merged'), timestampMs: 7 };
  const woken = [turn(0, 'wake', 'Merged on GitHub'), turn(0, 'sent', 'Merged')];
  expect(buildAgentExchangeRows([answer], run!, woken)[0]?.cloudAgentWake?.atMs).toBe(7);
  const byAda = { ...turn(0, 'human', 'Mind the tests'), submitter: 'Ada' };
  expect(buildAgentExchangeRows([], run!, [byAda])[0]?.author).toMatchObject({ kind: 'user', name: 'Ada' });
  const sent = buildAgentExchangeRows(base, run!, turns, { onlySent: true });
  expect(linesOf(sent)).toEqual(['bot Tidy up', 'bot Faster?', 'run Done', 'bot Thanks']);
});

test('messages between a Bot and a run keep their files, also where the run’s turns repeat them', () => {
  const images = [{ url: 'https://example.com/a.png' }];
  const attachments = [{ url: '/box/notes.txt' }];
  const sent = { kind: 'message', content: 'Look', role: 'assistant', toAgent: run, images } as const;
  const answered = { kind: 'message', content: 'Done', role: 'user', fromAgent: run, attachments } as const;
  const entries = [
    { id: 'question', ...sent },
    { id: 'answer', ...answered },
  ] as TranscriptEntry[];
  const base = agentExchangeEntries(entries, { id: 'bot', name: 'Pip' }, 'run');
  const turns = [turn(0, 'human', 'Look'), turn(0, 'sent', 'Done')];
  for (const rows of [base, buildAgentExchangeRows(base, run!, turns)])
    expect(rows.map(({ message }) => message)).toEqual([
      { type: 'text', content: 'Look', images },
      { type: 'text', content: 'Done', attachments },
    ]);
});

test('a file goes under the newest message of the run that names it', () => {
  const file = (path: string) => ({ path, boxPath: `/box${path}`, sizeBytes: 1 });
  const entries = [spoken(run!, 'See /a and /b'), spoken(run!, 'Again: /a'), spoken(bot!, 'Not /b')];
  const attached = attachCloudAgentArtifacts(entries, 'run', [file('/a'), file('/b')]);
  expect(attached.map(({ cloudAgentArtifacts = [] }) => cloudAgentArtifacts.map(({ path }) => path))).toEqual(
    [['/b'], ['/a'], []],
  );
});
