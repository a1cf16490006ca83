import { expect, test, vi } from 'vitest';
import { createReliabilityReports } from '../../main-core/reliability/reliabilityReports.ts';
import { reportHandlers } from './reportHandlers.ts';
import { createTelemetry } from './telemetry.ts';

const host = {
  core: { reliability: createReliabilityReports(Date.now) },
  crashReports: { captureException() {}, captureMessage() {}, setTag() {} },
  readVncToken: () => ({ tokenSeeded: true, tokenSource: 'port' }),
};
const callId = 'call-00000000-0000-4000-8000-000000000000';

test('a page’s reports come out as events with their own fields', async () => {
  const senders = { record: vi.fn(), recordSignIn: vi.fn(), recordSession: vi.fn(), track: vi.fn() };
  const handlers = reportHandlers({ ...host, telemetry: createTelemetry({ senders }) });
  const caller = {} as never;
  await handlers.reportOpenComputer({ trigger: 'card', hadVncUrl: true, monitorFocused: false }, caller);
  await handlers.reportBotCreate({ action: 'create_started', entrypoint: 'rail', kind: 'group' }, caller);
  await handlers.reportOnboardingCompleted({ tools: [] }, caller);
  const vncHost = 'box.example';
  await handlers.reportVncSession({ surface: 'overlay', phase: 'connected', clean: true, vncHost });
  await handlers.reportClientFailure({
    kind: 'voice_call',
    accountSlot: 'ada',
    event: {
      phase: 'fault',
      call_id: callId,
      telemetry_version: '1',
      fault_kind: 'protocol',
      fault_class: 'server',
      fault_code: 'named_by_the_service',
    },
  } as never);
  await handlers.reportSigninGate({ gate: 'signed_out' });
  await handlers.reportSigninGate({ stall: 'first_run', signedIn: null });
  await handlers.reportSigninGate({ consult: 'timeout' });

  expect(senders.record.mock.calls).toEqual([
    ['tamb.open_computer', 'info', { trigger: 'card', had_vnc_url: true, monitor_focused: false }],
    ['tamb.onboarding.completed', 'info', {}],
    [
      'tamb.vnc_session',
      'info',
      {
        surface: 'overlay',
        phase: 'connected',
        clean: true,
        vnc_host: 'remote',
        token_seeded: true,
        token_source: 'port',
      },
    ],
    [
      'tamb.voice_call',
      'warn',
      {
        phase: 'fault',
        call_id: callId,
        telemetry_version: '1',
        fault_kind: 'protocol',
        fault_class: 'server',
        fault_code: 'other',
      },
    ],
  ]);
  expect(senders.track).toHaveBeenCalledExactlyOnceWith('tamb.bot_create.started', {
    entrypoint: 'rail',
    kind: 'group',
  });
  expect(senders.recordSignIn.mock.calls).toEqual([
    ['info', { phase: 'boot_gate', gate: 'signed_out' }],
    ['warn', { phase: 'boot_gate_stalled', cause: 'first_run', outcome: 'unknown' }],
    ['warn', { phase: 'account_consult', outcome: 'timeout' }],
  ]);
});

test('a report about sharing has just the fields of its event', async () => {
  const senders = { record: vi.fn(), recordSignIn: vi.fn(), recordSession: vi.fn(), track: vi.fn() };
  const onRefused = vi.fn();
  const telemetry = createTelemetry({ senders, onRefused });
  const { reportBotShare } = reportHandlers({ ...host, telemetry });
  await reportBotShare(
    { action: 'write_failed', agentId: 'bot-1', audience: 'shared', failure: 'changed' },
    {} as never,
  );
  expect(onRefused.mock.calls).toEqual([]);
  expect(senders.track.mock.calls).toEqual([
    ['tamb.bot_share.write_failed', { agent_id: 'bot-1', audience: 'shared', reason: 'changed' }],
  ]);
});

test('an opened page is reported by a hash of its id, and as a revisit when it came from the library', async () => {
  const senders = { record: vi.fn(), recordSignIn: vi.fn(), recordSession: vi.fn(), track: vi.fn() };
  const onRefused = vi.fn();
  const telemetry = createTelemetry({ senders, onRefused });
  const { reportArtifactEngagement } = reportHandlers({ ...host, telemetry });
  const ref = { artifactType: 'document', storeId: 'store', documentId: 'Zanzibar plans.md' } as const;
  const opened = { action: 'opened', ref, inGroupChat: false } as const;
  await reportArtifactEngagement({ ...opened, surface: 'chat', ageMinutes: null }, {} as never);
  await reportArtifactEngagement({ ...opened, surface: 'library', ageMinutes: 5 }, {} as never);
  expect(senders.track.mock.calls.map(([event]) => event)).toEqual([
    'tamb.artifact.opened',
    'tamb.artifact.opened',
    'tamb.artifact.revisited_from_library',
  ]);
  expect(JSON.stringify(senders.track.mock.calls)).not.toContain('Zanzibar');
  expect(onRefused).not.toHaveBeenCalled();
});

test('a send’s measurements are reported with all their figures', async () => {
  const senders = { record: vi.fn(), recordSignIn: vi.fn(), recordSession: vi.fn(), track: vi.fn() };
  const onRefused = vi.fn();
  const telemetry = createTelemetry({ senders, onRefused });
  const handlers = reportHandlers({ ...host, telemetry });
  const send = { clientNonce: 'n-1', conversationId: 'bot-1', isFork: false };
  const entered = { ...send, enterEpochMs: 1 };
  await handlers.reportTurnClientStart({ ...entered, attachmentCount: 0, hasMessageText: true });
  await handlers.reportSendAck({
    ...entered,
    outcome: 'timeout',
    ackMs: 2,
    attachmentCount: 0,
    didReachDeadline: true,
  });
  await handlers.reportRenderTtfr({ ...entered, outcome: 'rendered', ttfrMs: 3 });
  await handlers.reportRenderStream({
    ...send,
    outcome: 'completed',
    chunkCount: 1,
    maxGapMs: 4,
    stalledMs: 5,
    stallCount: 1,
    streamMs: 6,
  });
  await handlers.reportReactionAck({ conversationId: 'bot-1', outcome: 'accepted', ackMs: 7, emoji: '🎉' });

  expect(onRefused.mock.calls).toEqual([]);
  expect(senders.record.mock.calls.map(([, , fields]) => fields)).toMatchObject([
    { has_message_text: true },
    { ack_ms: 2 },
    { render_ttfr_ms: 3 },
    { stream_gap_max_ms: 4, stream_stalled_ms: 5 },
    { ack_ms: 7 },
  ]);
});

test('offers at a limit are reported under the names that the service reads', async () => {
  const senders = { record: vi.fn(), recordSignIn: vi.fn(), recordSession: vi.fn(), track: vi.fn() };
  const onRefused = vi.fn();
  const handlers = reportHandlers({ ...host, telemetry: createTelemetry({ senders, onRefused }) });
  const caller = {} as never;
  await handlers.reportTrainingOptIn({ kind: 'offer_read', offer: 'prompt_seen', durationMs: 12.4 }, caller);
  await handlers.reportReferral({ action: 'page_viewed', reason: 'ineligible' }, caller);
  expect(senders.track.mock.calls).toEqual([
    ['tamb.training_opt_in_upsell.offer_read', { offer: 'prompt_seen', durationMs: 12 }],
    ['tamb.desktop.referral_page_viewed', { reason: 'ineligible', eligible: false }],
  ]);
  expect(onRefused).not.toHaveBeenCalled();
});
