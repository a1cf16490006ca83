import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { SeededNudgeQueue } from '../../../../foundation/voice-call/nudgeQueue.ts';
import { blankRow } from '../../roster/agentRow.ts';
import { offersVoiceSettings } from './callees.ts';
import type { CloseRecord } from './callFailure.ts';
import { VoiceCallCloseRules } from './recoverableClose.ts';
import type { VoiceCall } from './callState.ts';
import { openTaskOf, takeNews } from './news.ts';
import { resolveTransfer } from './transfer.ts';
import { VoiceCallTurnText } from './writtenTurns.ts';

const cut: CloseRecord = { reason: 'remote', recoverable: true, closeCode: 1006 };

test.each<[string, CloseRecord, 'live' | 'connecting', boolean]>([
  ['a cut line', cut, 'live', true],
  ['a line that never opened', cut, 'connecting', false],
  ['a line that the service has refused', { ...cut, closeCode: 1008 }, 'live', false],
  ['a hang-up', { ...cut, reason: 'hang_up' }, 'live', false],
  [
    'a lost microphone',
    {
      reason: 'error',
      recoverable: true,
      failure: { kind: 'microphone_unavailable', problem: 'refused', detail: '' },
    },
    'live',
    false,
  ],
])('whether %s is dialled again', (_, record, phase, isRecoverable) => {
  expect(VoiceCallCloseRules.closeIsRecoverable(record, phase)).toBe(isRecoverable);
});

test.each([
  ['one’s own Bot', {}, false, true],
  ['another person’s Bot', { viewerIsOwner: false }, true, false],
  ['a Bot that the caller may manage', { viewerIsOwner: false, viewerCanManage: true }, true, true],
  ['a Bot they may manage, with the gate off', { viewerIsOwner: false, viewerCanManage: true }, false, false],
])('a call with %s offers voice settings: $3', (_, row, isGateOn, isOffered) => {
  expect(offersVoiceSettings({ ...blankRow('bot'), ...row }, { isGateOn: () => isGateOn })).toBe(isOffered);
});

const targets = [
  { agentId: 'otis', name: 'Otis' },
  { agentId: 'wren', name: 'Wren Two' },
];

test.each([
  ['Otis', ['Can I talk to Otis?'], [], 'put-through'],
  ['otis', ['Yes, please'], ['otis'], 'put-through'],
  ['Otis', ['Can I talk to somebody else?'], [], 'unasked'],
  ['Wren', ['Wren two, please'], [], 'no-such-bot'],
  ['', ['Otis'], [], 'no-such-bot'],
])('puts a caller through to “%s” only if they want that: %s', (to, callerTexts, offered, kind) => {
  const given = JSON.stringify({ to, summary: 'Tea' });
  expect(resolveTransfer(given, { targets, callerTexts, offeredIds: new Set(offered) }).kind).toBe(kind);
});

const written = { kind: 'message', role: 'user', id: 'm', content: ' Buy tea ' } as const;
const ada = { kind: 'mivren_user', id: 'ada' };

test.each<[string, object, boolean, string | null]>([
  ['their own words', { ...written, author: ada }, false, 'Buy tea'],
  ['words without an author, to their own Bot', written, true, 'Buy tea'],
  ['words without an author, to another’s', written, false, null],
  ['another person’s', { ...written, author: { ...ada, id: 'grace' } }, true, null],
  ['what came by another channel', { ...written, channel: 'sms' }, true, null],
  ['another Bot’s', { ...written, fromAgent: { id: 'otis' } }, true, null],
  [
    'their file',
    { kind: 'user-attachment', id: 'f', file_path: '/a/b.png', file_name: 'b.png', author: ada },
    false,
    '[image: b.png]',
  ],
])('a call hears of what its caller writes: %s', (_, entry, isOwner, text) => {
  expect(VoiceCallTurnText.textOf(entry as TranscriptEntry, { authId: 'ada', isOwner })).toBe(text);
});

test('a task is open until the Bot tells what has come of it', () => {
  const task = { atMs: 0, direction: 'to-main', answer: null, answeredAtMs: null } as const;
  const nudges = ['Count the boats', 'Feed the duck'].map((request) => ({ ...task, id: request, request }));
  const call = { nudges, turns: [], seeds: new SeededNudgeQueue() } as Partial<VoiceCall> as VoiceCall;
  takeNews(call, { kind: 'outcome', update: 'All boats are in' }, 1);
  expect(openTaskOf(call)).toBe('Feed the duck');
  takeNews(call, { kind: 'outcome', update: 'It is fed' }, 2);
  expect(openTaskOf(call)).toBeNull();
});
