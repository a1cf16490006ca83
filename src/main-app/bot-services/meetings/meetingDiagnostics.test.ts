import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, onTestFinished, test } from 'vitest';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { ChatTurnsMethods } from '../../../proto/duzaziru/v1/chat_turns_pb.js';
import { OrvoBotMeetingRequestLogEventSchema } from '../../../proto/duzaziru/v1/meeting_log_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { botClient } from '../clients/botClient.ts';
import { createMeetingDiagnostics } from './meetingDiagnostics.ts';
import { meetingObservabilityEvent } from './meetingObservabilityEvent.ts';

const agentId = botIds.server;

test('the viewed Bot’s meetings stay known while the backend is away, but not once the gate is off', async () => {
  const bench = await openBackendBench();
  onTestFinished(() => bench.close());
  await bench.signIn('ada@example.test');
  const viewed = { isEnabled: true, agentId: null as string | null };
  const diagnostics = createMeetingDiagnostics({
    access: bench.access,
    isEnabled: () => viewed.isEnabled,
    viewingAgentId: () => viewed.agentId,
    now: () => 0,
  });
  const { service } = botClient(serviceOf('duzaziru.v1.OrvoBotService', ChatTurnsMethods), bench);
  await service().sendOrvoBotUserMessage({ agentId, text: 'meeting', messageId: 'm1' });

  expect(await diagnostics.observability()).toEqual({ gateEnabled: true, agentId: null, serverMeetings: [] });
  viewed.agentId = agentId;
  const meetings = async () => (await diagnostics.observability()).serverMeetings;
  await expect.poll(meetings).toMatchObject([{ title: 'House meeting', changedSettings: [] }]);
  const [{ meetingId } = { meetingId: '' }] = await meetings();
  expect(await diagnostics.record({ agentId, meetingId })).toMatchObject({
    meeting: { meetingId },
    requestLog: [{ kind: 'listener', enabled: true }],
  });

  await bench.cloud.stop();
  expect(await meetings()).toMatchObject([{ meetingId }]);
  viewed.isEnabled = false;
  expect(await diagnostics.observability()).toEqual({ gateEnabled: false, agentId, serverMeetings: [] });
  viewed.isEnabled = true;
  expect(await meetings()).toEqual([]);
});

type Wire = MessageInitShape<typeof OrvoBotMeetingRequestLogEventSchema>['event'];
const handoff = { kind: 'handoff', index: 0, requestLineCount: 0, reaction: '', text: '' };
test.each<[string, Wire, object[]]>([
  ['a draft', { case: 'meetingDraft', value: {} }, []],
  ['an event of an unknown kind', undefined, []],
  [
    'a wake that began',
    { case: 'handoff', value: { wake: 'started' } },
    [{ ...handoff, wake: 'started', started: true }],
  ],
  [
    'a wake that failed',
    { case: 'handoff', value: { wake: 'failed' } },
    [{ ...handoff, wake: 'failed', started: false }],
  ],
  [
    'a wake that is said not to have begun',
    { case: 'handoff', value: { wake: 'started', started: false } },
    [{ ...handoff, wake: 'started', started: false }],
  ],
  [
    'a call without a score',
    { case: 'vazCall', value: { durationMs: 5n, model: 'small' } },
    [
      {
        kind: 'vazCall',
        lines: [],
        earlierLineCount: 0,
        start: null,
        startThreshold: 0,
        durationMs: 5,
        decision: '',
        saved: false,
        handoffIndex: null,
        model: 'small',
      },
    ],
  ],
])('reads a request log with %s', (_case, event, read) => {
  const wire = create(OrvoBotMeetingRequestLogEventSchema, { atMs: 7n, event });
  expect(meetingObservabilityEvent(wire)).toStrictEqual(read.map((one) => ({ atMs: 7, ...one })));
});
