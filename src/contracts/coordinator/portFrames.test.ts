import { expect, test } from 'vitest';
import { parseCoordinatorFrame } from './portFrames.ts';

const team = { teamId: 7, teamName: 'Ada & Co', teamSlug: null };
const reply = (outcome: unknown) => ({ kind: 'reply', requestId: '1', outcome });
const failure = (details: object) =>
  reply({ status: 'failed', failure: { code: 'c', message: '', ...details } });
const noStorage = (enforcingTeams: unknown) =>
  failure({ failureMetadata: { kind: 'no-storage', info: { enforcingTeams } } });
const blocked = (display: unknown, reason = 'abuse') =>
  failure({ failureMetadata: { kind: 'box-blocked', reason, display } });

const accepted: [what: string, frame: object, as?: object][] = [
  ['a hello', { kind: 'lifecycle', phase: 'hello', protocolVersion: 1 }],
  ['a requested end', { kind: 'lifecycle', phase: 'shutdown', reason: 'requested', detail: null }],
  ['a call without arguments', { kind: 'request', requestId: '1', method: 'm', args: null }],
  [
    'a call in the background',
    { kind: 'request', requestId: '1', method: 'm', args: 1, demand: 'background' },
  ],
  ['an event without payload', { kind: 'event', family: 'f', payload: null }],
  ['an empty answer', reply({ status: 'ok', value: null })],
  ['a refusal with its teams', noStorage([team])],
  ['a blocked box', blocked({ title: 'Stopped', detail: 'Write to us.' })],
  [
    'a frame with members that nobody knows',
    { kind: 'cancel', requestId: '1', extra: 1 },
    { kind: 'cancel', requestId: '1' },
  ],
  [
    'a failure whose lesser members are wrong',
    failure({ failureCode: '', retryAfterMs: -1, httpStatus: 700, skillPublishRefusalKind: 4, extra: 1 }),
    failure({}),
  ],
];
test.each(accepted)('%s is accepted', (_, frame, as = frame) => {
  const parsed = parseCoordinatorFrame(frame);
  expect(parsed).toStrictEqual(as);
});

const outcomeRefusal = 'reply.outcome is not a valid outcome';
const refused: [frame: unknown, refusal: string][] = [
  [null, 'frame must be an object'],
  [[], 'frame must be an object'],
  [{ kind: 'other' }, 'frame.kind must be lifecycle, request, cancel, reply, or event'],
  [{ kind: 'lifecycle', phase: 'pause' }, 'lifecycle.phase must be hello, ready, or shutdown'],
  [
    { kind: 'lifecycle', phase: 'hello', protocolVersion: '1' },
    'lifecycle.hello.protocolVersion must be a number',
  ],
  [
    { kind: 'lifecycle', phase: 'shutdown', reason: 'requested' },
    'lifecycle.shutdown.detail must be null for a requested shutdown',
  ],
  [
    { kind: 'lifecycle', phase: 'shutdown', reason: 'protocol-error', detail: '' },
    'lifecycle.shutdown.detail must name the breach for a protocol-error shutdown',
  ],
  [{ kind: 'lifecycle', phase: 'shutdown' }, 'lifecycle.shutdown.reason must be requested or protocol-error'],
  [{ kind: 'request', method: 'm', args: 1 }, 'request.requestId must be a non-empty string'],
  [{ kind: 'request', requestId: '1', method: '' }, 'request.method must be a non-empty string'],
  [{ kind: 'request', requestId: '1', method: 'm' }, 'request.args is missing'],
  [
    { kind: 'request', requestId: '1', method: 'm', args: 1, demand: null },
    'request.demand must be person or background when present',
  ],
  [{ kind: 'cancel', requestId: 1 }, 'cancel.requestId must be a non-empty string'],
  [{ kind: 'event', payload: 1 }, 'event.family must be a non-empty string'],
  [{ kind: 'event', family: 'f' }, 'event.payload is missing'],
  [reply({ status: 'ok' }), outcomeRefusal],
  [reply({ status: 'failed', failure: { code: '', message: '' } }), outcomeRefusal],
  [failure({ transportKind: 'pre_port_settle' }), outcomeRefusal],
  [failure({ mcpConfigFailure: { kind: 'unknown_plugin' } }), outcomeRefusal],
  [noStorage(Array(26).fill(team)), outcomeRefusal],
  [noStorage([{ ...team, teamSlug: '' }]), outcomeRefusal],
  [blocked({ title: 'a\nb', detail: 'c' }), outcomeRefusal],
  [blocked(undefined), outcomeRefusal],
];
test.each(refused)('%j is refused', (frame, refusal) => {
  expect(parseCoordinatorFrame(frame)).toBe(refusal);
});
