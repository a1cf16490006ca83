import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import {
  OrvoBotAgentClientStateSchema,
  OrvoBotAgentLiveStateSchema,
} from '../../proto/duzaziru/v1/agent_state_pb.js';
import { ErrorDetails_ButtonSchema, ErrorDetails_Error } from '../../proto/duzaziru/v1/shared_pb.js';
import {
  OrvoBotRosterChangeKind,
  OrvoBotTranscriptWatchFrameSchema,
  OrvoBotTurnFailureAccount,
  OrvoBotTurnFailureCode,
  OrvoBotUserSettingsField,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { ServerAgentState } from '../../contracts/coordinator/pageEvents.ts';
import { mapTurnFailureAction } from './failureAction.ts';
import { aggregateAgentLiveState, sessionOf } from './liveState.ts';
import { mapAgentSidebarState } from './sidebarState.ts';
import { createWatchEvents } from './watchEvents.ts';

type LiveInit = Exclude<MessageInitShape<typeof OrvoBotAgentLiveStateSchema>, { $typeName: string }>;
type FrameInit = NonNullable<MessageInitShape<typeof OrvoBotTranscriptWatchFrameSchema>['frame']>;

const sessions = (states: LiveInit[]) =>
  new Map(
    states.map((state) => [
      state.sessionId ?? '',
      sessionOf(create(OrvoBotAgentLiveStateSchema, { agentId: 'bot', ...state })),
    ]),
  );
const settled = (turnId: string, at: number) => ({ turnId, settledAtMs: BigInt(at), outcome: 'completed' });

test('a Bot’s sessions merge into one state, to which a group room adds only its turn', () => {
  const awaiting = { tabId: 't', reason: 'question', sinceMs: 5n };
  const merged = aggregateAgentLiveState(
    sessions([
      { sessionId: 'room:team', isRunning: true, isComposingMessage: true, awaiting },
      { sessionId: 'b', isRunning: true, workingTaskIds: ['7'], activity: { kind: 'tool', tool: 'browser' } },
      { sessionId: 'a', awaiting, surfaceTaskId: '3', lastTurnSettlement: settled('late', 9) },
      { lastTurnSettlement: settled('early', 8), boxHandoffRequestId: '', boxHandoffInstruction: 'Sign in' },
    ]),
  );
  expect(merged).toEqual({
    isRunning: true,
    isRunningTurn: true,
    isComposingMessage: false,
    isRetrying: false,
    currentActivity: { kind: 'tool', tool: 'browser' },
    awaitingUserResponse: { tabId: 't', reason: 'question', since: 5 },
    runningSessionIds: ['b'],
    awaitingSessionIds: ['a/task:3'],
    workingTaskSessionIds: ['b/task:7'],
    groupTurns: [{ roomId: 'team', isRunningTurn: true, isComposingMessage: true }],
    lastTurnSettlement: { turnId: 'late', outcome: 'completed', settledAtMs: 9, clientNonce: '' },
  });
});

test('while only its subagents work, a Bot runs without a turn', () => {
  const state: LiveInit = {
    hasRunningSubagents: true,
    isRetrying: true,
    lastTurnSettlement: settled('t', 1),
  };
  expect(aggregateAgentLiveState(sessions([state]))).toEqual({
    isRunning: true,
    isRunningTurn: false,
    isComposingMessage: false,
    isRetrying: false,
    awaitingUserResponse: null,
    runningSessionIds: [''],
    endedTurn: { turnId: 't', clientNonce: '' },
  });
});

const text = (copyJson?: string) => ({
  case: 'text' as const,
  value: { text: 'Hi', ...(copyJson !== undefined && { copyJson }) },
});
test.each([
  ['a text', 'Hi', text(), { kind: 'message_text', text: 'Hi' }],
  ['a text that the preview cuts', 'H…', text(), undefined],
  [
    'a text with its copy',
    'Hi',
    text('{"cards":[]}'),
    { kind: 'message_text', text: 'Hi', copy: { cards: [] } },
  ],
  ['a text whose copy isn’t understood', 'Hi', text('['), undefined],
  [
    'a link',
    'https://a.example',
    { case: 'link' as const, value: { url: 'https://a.example' } },
    { kind: 'sent_link', url: 'https://a.example' },
  ],
  ['a widget', 'Which?', { case: 'widgetPrompt' as const, value: { prompt: 'Which?' } }, undefined],
])('the preview of %s', (_, lastMessagePreview, preview, source) => {
  const client = create(OrvoBotAgentClientStateSchema, { lastMessagePreview, lastEntryPreview: { preview } });
  const mapped = mapAgentSidebarState(client);
  expect(mapped.lastMessagePreviewSource).toEqual(source);
  expect(mapped).not.toHaveProperty('stateUpdatedAt');
});

type ButtonInit = Exclude<MessageInitShape<typeof ErrorDetails_ButtonSchema>, { $typeName: string }>;
const toPremium = { action: 'request-premium-seat', args: { team: '1' }, successMessage: '' };
test.each<[string, ButtonInit, unknown]>([
  [
    'an address',
    { label: 'Read', action: { case: 'url', value: 'https://a.example' } },
    { kind: 'open-url', label: 'Read', url: 'https://a.example' },
  ],
  ['no address of the web', { label: 'Read', action: { case: 'url', value: 'file:///etc' } }, undefined],
  [
    'a plan without a label',
    { action: { case: 'upgrade', value: 'pro' } },
    { kind: 'upgrade', url: 'https://www.mivren.invalid/pricing?plan=pro' },
  ],
  [
    'a plan with a label',
    { label: 'Upgrade', action: { case: 'upgradeChoice', value: {} } },
    { kind: 'open-url', label: 'Upgrade', url: 'https://www.mivren.invalid/pricing' },
  ],
  [
    'an action of the dashboard',
    { label: 'Ask', action: { case: 'dashboardAction', value: toPremium } },
    { kind: 'dashboard-action', label: 'Ask', ...toPremium, successMessage: null },
  ],
  ['nothing known', { label: 'New' }, undefined],
])('a button of a refusal leads to %s', (_, button, action) => {
  expect(mapTurnFailureAction(create(ErrorDetails_ButtonSchema, button))).toEqual(action);
});

/** All that the pages hear of some frames. */
function hear(frames: FrameInit[]) {
  const heard: unknown[] = [];
  const take = createWatchEvents({
    forwardState: (state: ServerAgentState) =>
      void heard.push([state.agentId, state.live?.isRunning ?? null]),
    refresh: (...what) => void heard.push(what),
    post: (family, payload) => void heard.push([family, payload]),
  });
  for (const frame of frames) take(create(OrvoBotTranscriptWatchFrameSchema, { frame }).frame);
  return heard;
}

const failed = {
  agentId: 'bot',
  turnId: 't1',
  failedAtMs: 7n,
  code: OrvoBotTurnFailureCode.INTERNAL,
  account: OrvoBotTurnFailureAccount.OWNER,
};
const settingsChanged = (...changedFields: OrvoBotUserSettingsField[]): FrameInit => ({
  case: 'rosterChanged',
  value: { kind: OrvoBotRosterChangeKind.USER_SETTINGS_CHANGED, changedFields },
});

test('a failed turn carries its error’s details, and a failure without a turn is dropped', () => {
  const details = { detail: ' ', rollBack: { fromSeq: 4n } };
  const errorDetails = { error: ErrorDetails_Error.INFERENCE_HOOK_BLOCKED, details };
  expect(
    hear([
      { case: 'turnFailed', value: { ...failed, turnId: '' } },
      { case: 'turnFailed', value: { ...failed, errorDetails } },
    ]),
  ).toEqual([
    [
      'turn-failed',
      {
        agentId: 'bot',
        sessionId: '',
        turnId: 't1',
        summary: '',
        failedAtMs: 7,
        account: 'owner',
        canRollBack: true,
        rollBackFromSeq: 4,
        code: 'inference_hook_blocked',
        denial: { detail: ' ', actions: [] },
      },
    ],
  ]);
});

test('a limit says whether it is the whole account’s, and how more usage is paid', () => {
  const code = OrvoBotTurnFailureCode.USAGE_LIMIT;
  const limited = (additionalInfo: Record<string, string>) => ({
    case: 'turnFailed' as const,
    value: { ...failed, code, errorDetails: { details: { additionalInfo } } },
  });
  const heard = hear([
    limited({ usageLimitType: 'tamb_included' }),
    limited({ usageLimitType: 'included_usage', unifiedMoreUsage: 'true' }),
  ]);
  expect(heard).toMatchObject([
    ['turn-failed', { denial: { usageLimitKind: 'tamb' } }],
    ['turn-failed', { denial: { usageLimitKind: 'mivren', unifiedMoreUsage: true } }],
  ]);
});

test('changes of roster, settings, pages and box reach the pages as far as they are known', () => {
  const canvas = { page: { case: 'canvasId' as const, value: 'c' }, changedAtMs: 3n };
  const heard = hear([
    { case: 'rosterChanged', value: { kind: OrvoBotRosterChangeKind.AGENT_UPDATED, agentId: '../x' } },
    settingsChanged(OrvoBotUserSettingsField.CART),
    settingsChanged(OrvoBotUserSettingsField.CART, 99 as OrvoBotUserSettingsField),
    { case: 'pageTitleChanged', value: { ...canvas, dataChangedIds: ['', 'd'], dataChangedRunId: 'r' } },
    { case: 'pageTitleChanged', value: { ...canvas, title: ' ' } },
    { case: 'boxState', value: { state: { recreateInFlight: true } } },
  ]);
  expect(heard).toEqual([
    ['server-roster-changed', { kind: 'resync' }],
    ['server-roster-changed', { kind: 'user-settings', fields: ['cart'], explicit: true }],
    ['server-roster-changed', { kind: 'user-settings', fields: expect.any(Array), explicit: false }],
    [
      'page-title-changed',
      {
        page: { kind: 'canvas', canvasId: 'c' },
        title: '',
        atMs: 3,
        contentChanged: false,
        dataChangedIds: ['d'],
        dataChangedRunId: 'r',
      },
    ],
    [
      'box-state',
      {
        runState: 'unknown',
        isRecreateInFlight: true,
        hostVersion: null,
        diskPressure: 'unknown',
        updatedAtMs: 0,
      },
    ],
  ]);
});

test('a full snapshot clears the state of Bots that it leaves out', () => {
  const live = (agentId: string, sessionId = '') => ({ agentId, sessionId, isRunning: true });
  expect(
    hear([
      { case: 'agentState', value: { live: [live('one'), live('two')] } },
      { case: 'agentState', value: { live: [{ ...live('one'), isRunning: false }, live('one', 'b')] } },
      { case: 'agentState', value: { live: [live('two')], snapshot: true } },
    ]),
  ).toEqual([
    ['one', true],
    ['two', true],
    ['one', true],
    ['one', null],
    ['two', true],
  ]);
});

test('a turn that ended between two watches has its Bot’s work read again', () => {
  const refreshed: string[] = [];
  const take = createWatchEvents({ forwardState() {}, post() {}, refresh: (id) => void refreshed.push(id) });
  const tell = (snapshot: boolean, lastMessageIds: Record<string, string>) => {
    const client = Object.entries(lastMessageIds).map(([agentId, lastMessageId]) => ({
      agentId,
      lastMessageId,
    }));
    const frame: FrameInit = { case: 'agentState', value: { snapshot, client } };
    take(create(OrvoBotTranscriptWatchFrameSchema, { frame }).frame);
  };
  tell(true, { heard: 'a', missed: 'a' });
  tell(false, { heard: 'b' });
  tell(true, { heard: 'b', missed: 'b' });
  expect(refreshed).toEqual(['missed']);
});
