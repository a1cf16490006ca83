import { expect, test, vi } from 'vitest';
import type { AnalyticsUser, BotAnalytics, ReviewItem } from '../../../contracts/host/botReview.ts';
import { BOT_FILE_LIMITS } from '../../../foundation/model/files/botFileLimits.ts';
import type { ReviewBatchResult } from '../../client/directory/botReview.ts';
import { parseRichTextDoc } from '../../client/rich-text/richTextDoc.ts';
import { type AgentRow, blankRow, SERVER_HARNESS } from '../../client/roster/agentRow.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { hearReports } from '../../platform/testing/hearReports.ts';
import { botAnalyticsWindowOf, topUserRowsOf } from './analytics/shownFigures.ts';
import { botFileUploadSummaryOf, replacementsAmong, screenBotFileUploads } from './files/screenUploads.ts';
import { buildReviewItemSeed } from './learned-review/reviewSeed.ts';
import { selfWrittenSkillsOf } from './learned-review/reviewState.ts';
import { createReviewOutcomes } from './learned-review/useReviewOutcomes.ts';
import { botManageEntryOf, type ManageEntryFacts } from './manageEntry.ts';
import { skillSlotEntriesOf } from './skills/slotEntries.ts';

const allOn = {
  isDetailsPanelOn: true,
  isConsistentLayoutOn: true,
  isManageScreenOn: true,
  isMultiplayerOn: true,
  hasTeam: true,
};

test.each<[string, Partial<AgentRow>, Partial<ManageEntryFacts>, boolean]>([
  ['a private Bot', {}, {}, true],
  ['a private Bot without a team', {}, { hasTeam: false }, false],
  ['a Bot in the box', { harness: 'box' }, {}, false],
  ['a teammate’s Bot', { visibility: 'team', viewerIsOwner: false }, {}, false],
  ['a Bot one manages', { visibility: 'team', viewerIsOwner: false, viewerCanManage: true }, {}, true],
  ['a team Bot with the gate off', { visibility: 'team' }, { isDetailsPanelOn: false }, false],
])('whether managing is offered for %s', (_, row, facts, isShown) => {
  const agent = { ...blankRow('bot'), harness: SERVER_HARNESS, ...row };
  expect(botManageEntryOf(agent, { ...allOn, ...facts }).isShown).toBe(isShown);
});

const user = (userId: number, userTurns: number, more: Partial<AnalyticsUser> = {}): AnalyticsUser => ({
  userId,
  userTurns,
  displayName: '',
  minutesSaved: 5,
  isExternal: false,
  activeDays: 1,
  ...more,
});

test.each([
  [12, 30, { totalMessages: 24, topUsersDays: 12, topUsersTotalMessages: 24, topUsers: [user(1, 9)] }],
  [60, 30, { totalMessages: 60, topUsersDays: null, topUsersTotalMessages: 120, totalMinutesSaved: 90 }],
  [60, 7, { topUsersDays: 7, topUsersTotalMessages: 14, topUsers: [user(2, 3)], isHoursSavedShown: false }],
])(
  'of %i days of usage, a window of %i counts the top users’ shares by the days they cover',
  (length, days, expected) => {
    const day = { userTurns: 2, minutesSaved: 3, activeUsers: 1, trailingSevenDayActiveUsers: 1 };
    const analytics: BotAnalytics = {
      days: Array.from({ length }, (_, index) => ({ ...day, day: String(index) })),
      topUsers: [user(1, 9)],
      topUsersByWindow: [{ windowDays: 7, topUsers: [user(2, 3)] }],
      minutesSavedMeasured: true,
      totalMinutesSaved: 0,
      minutesSavedBeforeWindow: 500,
      weeklyActiveUsers: 1,
    };
    expect(botAnalyticsWindowOf(analytics, days)).toMatchObject(expected);
  },
);

test.each([
  [true, [1]],
  [false, [1, 3]],
])('with saved time measured: %s, the top users are %j', (minutesSavedMeasured, expected) => {
  const analytics: BotAnalytics = {
    days: [],
    topUsers: [user(1, 9), user(3, 50, { minutesSaved: 0 })],
    topUsersByWindow: [],
    minutesSavedMeasured,
    totalMinutesSaved: 0,
    minutesSavedBeforeWindow: 0,
    weeklyActiveUsers: 1,
  };
  expect(botAnalyticsWindowOf(analytics).topUsers.map(({ userId }) => userId)).toEqual(expected);
});

test('a top user without an account, or from outside, is never taken for a member', () => {
  const users = [user(0, 8), user(1, 4, { isExternal: true }), user(1, 2)];
  const roster = [{ userId: 1, displayName: 'Ada', email: '', isViewer: true }];
  expect(topUserRowsOf(users, 16, roster, () => 'owner')).toMatchObject([
    { key: 'external-0', role: null, barFraction: 1, messageShare: 0.5 },
    { key: 'external-1', role: null, isSelf: false },
    { key: 'user-1', rank: 3, role: 'owner', isSelf: true, barFraction: 0.25 },
  ]);
});

const { fileBytes, totalBytes } = BOT_FILE_LIMITS;

test.each([
  [
    [],
    { '.env': 1, a: 1, b: 0, c: fileBytes + 1 },
    'success',
    /^Added 1 file\. Skipped c: .* 1 empty file\. Skipped \.env: /,
  ],
  [
    Array<number>(199).fill(1),
    { a: 1, b: 1, c: 1 },
    'success',
    /^Added 1 file\. Skipped b and c: .* 200 files\.$/,
  ],
  [[totalBytes - 10], { a: 6, b: 6, c: 4 }, 'success', /^Added 2 files\. Skipped b: .* together\.$/],
  [[], { a: 0 }, 'error', /^Nothing was added\. Skipped 1 empty file\.$/],
])(
  'picked files are checked against the library’s limits, and summed up in one notice (%#)',
  (stored, picked, kind, words) => {
    const { accepted, skipped } = screenBotFileUploads(
      Object.entries(picked).map(([name, size]) => ({ name, size })),
      stored.map((sizeBytes) => ({ sizeBytes })),
    );
    const outcome = { added: accepted.length, failed: 0, skipped };
    expect(botFileUploadSummaryOf(outcome, texts.get())).toEqual({
      kind,
      text: expect.stringMatching(words),
    });
    expect(botFileUploadSummaryOf({ ...outcome, failed: 1 }, texts.get())?.kind).toBe('error');
  },
);

test('a file replaces another if it would be stored under the same name', () => {
  const picked = ['new', 'cafe\u0301', 'in/folder/old', '\u202Eold ', 'Old', 'new'].map((name) => ({
    name,
    size: 1,
  }));
  const replacing = replacementsAmong(picked, [{ name: 'café' }, { name: 'old' }]);
  expect(replacing.map((file) => picked.indexOf(file))).toEqual([1, 2, 3, 5]);
});

test('a group of review items is sent once, and a retry sends only those that weren’t decided', async () => {
  const reports = hearReports('team-bot-learnings');
  const group = ['a', 'b', 'c'].map((itemId) => ({ itemId }) as ReviewItem);
  const answer = Promise.withResolvers<ReviewBatchResult>();
  const decideAll = vi.fn(() => answer.promise);
  const { sent, decide } = createReviewOutcomes(decideAll);

  const first = decide(group, 'approve');
  void decide(group, 'reject');
  answer.resolve({ failures: [{ itemId: 'b', error: 'refused' }], unsentItemIds: ['c'] });
  await first;
  expect([...sent.get()].map(([id, { outcome }]) => [id, outcome])).toEqual([
    ['a', 'decided'],
    ['b', 'failed'],
  ]);
  expect(reports).toEqual([['refused', { area: 'team-bot-learnings' }]]);
  await decide(group, 'reject');
  expect(decideAll.mock.calls).toEqual([
    [['a', 'b', 'c'], 'approve'],
    [['b', 'c'], 'reject'],
  ]);
});

test('a review seed is a document that the composer can read', () => {
  const { prompt, richText } = buildReviewItemSeed(texts.get(), 'Lead', [{ id: 'i', label: 'L' }], 'Nudge');
  expect(prompt).toBe('Lead\n\n- L (review item i)\n\nNudge');
  expect(parseRichTextDoc(richText)).toEqual(JSON.parse(richText));
});

test('a slot lists each skill once, installed and picked ones before mere suggestions', () => {
  const drafts = (...names: string[]) => names.map((name) => ({ name, description: '', body: '' }));
  const entries = skillSlotEntriesOf({
    slot: {
      already: ['Had It', 'own'],
      skills: drafts('fresh', 'had-it', '??'),
      suggestions: drafts('idle', 'picked'),
    },
    staged: drafts('picked', 'extra'),
    isTaken: true,
    locale: 'en',
  });
  expect(entries.map(({ key, position, checked }) => [key, position, checked])).toEqual([
    ['fresh', 0, false],
    ['had-it', 1, true],
    ['extra', null, true],
    ['own', null, true],
    ['picked', 4, true],
    ['idle', 3, false],
  ]);
});

test('a skill that a Bot adds counts as its own once a manager has approved it', () => {
  const item = (status: string, action: string, name: string) =>
    ({ status, change: { kind: 'skill', action, name } }) as ReviewItem;
  const items = [
    item('approved', 'add', 'Close the shop'),
    item('approved', 'update', 'by-hand'),
    item('pending', 'add', 'not-yet'),
  ];
  expect([...selfWrittenSkillsOf(items)]).toEqual(['close-the-shop']);
});
