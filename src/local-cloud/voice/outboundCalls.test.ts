import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { phoneCallOf } from '../../card-formats/phoneCall.ts';
import { createManualClock } from '../../foundation/timing/testing/manualClock.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { VoiceCallsMethods } from '../../proto/duzaziru/v1/voice_calls_pb.js';
import { firstEmail } from '../sign-in/website.ts';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { openTestApp, type TestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

const clock = createManualClock({ now: Date.now() });
let cloud: LocalCloud;
let app: TestApp;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock });
  app = await openTestApp(cloud);
});
afterAll(() => cloud.stop());

const agentId = botIds.box;

async function newestCall() {
  const entries = await cloud.control.entries({ email: firstEmail, agentId });
  return entries
    .flatMap(({ message }) => (isUnknownRecord(message) ? [phoneCallOf({ message })] : []))
    .findLast((call) => call !== undefined);
}
const place = (prompt: string) => app.command('sendPrompt', { agentId, prompt, clientNonce: prompt });
const backend = () => app.client('OrvoBotService', VoiceCallsMethods);
/** Calls go on only while this waits, so none ends before its test has used it. */
const callWith = (status: string) =>
  vi.waitUntil(
    async () => {
      await clock.advance(1000);
      const call = await newestCall();
      return (call?.recording?.status ?? call?.status) === status && call;
    },
    { interval: 5 },
  );

test('a phone call’s progress is reported, and a failed recording can be requested again', async () => {
  await place('phone call unrecorded');
  expect((await callWith('in_progress')).connectedAtMs).toBeGreaterThan(0);
  const ended = await callWith('failed');
  expect(ended).toMatchObject({ status: 'ended', outcome: 'answered', durationMs: expect.any(Number) });
  expect(ended.transcript?.length).toBeGreaterThan(2);

  const retry = () => backend().retryOrvoBotOutboundCallRecording({ outboundCallId: ended.callId });
  expect(await retry()).toMatchObject({ accepted: true });
  const { recording } = await callWith('ready');
  expect(recording?.url).toContain('.wav');
  expect(Math.max(...(recording?.peaks ?? []))).toBeGreaterThan(0.1);
  expect(await retry()).toMatchObject({ accepted: false });
});

test('the user takes a phone call over', async () => {
  await place('phone call');
  const { callId: outboundCallId } = await callWith('in_progress');
  expect(await backend().transferOrvoBotOutboundCall({ outboundCallId })).toMatchObject({ accepted: true });
  expect(await callWith('ready')).toMatchObject({
    status: 'ended',
    endReason: 'handed_off',
    isTransferring: false,
  });
});
