import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { VoiceCallRecord } from '../../foundation/voice-call/callRecord.ts';
import { firstEmail } from '../sign-in/website.ts';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp, type TestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

let cloud: LocalCloud;
let app: TestApp;
beforeAll(async () => {
  cloud = await startLocalCloud({ clock: hastyClock });
  app = await openTestApp(cloud);
});
afterAll(() => cloud.stop());

const agentId = botIds.box;
const entriesOf = async (kind: string) =>
  (await cloud.control.entries({ email: firstEmail, agentId })).filter((entry) => entry.kind === kind);

const recordOf = (callId: string): VoiceCallRecord => ({
  callId,
  agentId,
  sessionId: '',
  startedAtMs: 1000,
  turns: [],
  nudges: [],
  toolCalls: [],
});

test('a task given on a call is done, and the call hears of the result', async () => {
  const events = await app.openEvents();
  await app.command('setVoiceCallPresence', { agentId, callId: 'one', isLive: true });
  expect(await app.command('nudgeVoiceCall', { agentId, callId: 'one', request: 'Count the boats' })).toEqual(
    {
      relay: 'accepted',
    },
  );
  const { payload } = await events.until(({ channel }) => channel === 'voice-call-nudge');
  expect(payload).toEqual({ agentId, callId: 'one', kind: 'outcome', update: 'Count the boats' });
  events.close();
});

test('a call’s record appears in the chat once the call has ended, and wakes the Bot once', async () => {
  const live = recordOf('two');
  await app.command('recordVoiceCall', { agentId, record: live });
  expect(await entriesOf('voice-call')).toEqual([]);
  const record = { ...live, endedAtMs: 3000, ending: 'disconnected' as const };
  for (let time = 0; time < 2; time++) await app.command('recordVoiceCall', { agentId, record });
  expect(await entriesOf('voice-call')).toHaveLength(1);

  const read = () => app.command<VoiceCallRecord>('getVoiceCall', { id: agentId, callId: 'two' });
  expect(await read()).toEqual(record);
  const over = { agentId, callId: 'two', isLive: false, closingLine: 'The call ended.' };
  await app.command('setVoiceCallPresence', over);
  const settled = await read();
  expect(settled).toMatchObject({ agentRequestId: expect.any(String), settledAtMs: 3000 });
  await app.command('setVoiceCallPresence', over);
  expect(await read()).toEqual(settled);
});

test('a Bot that speaks after a call has ended is told so, and writes instead', async () => {
  await app.command('setVoiceCallPresence', { agentId, callId: 'four', isLive: true });
  await app.command('setVoiceCallPresence', { agentId, callId: 'four', isLive: false });
  await app.command('sendPrompt', { agentId, prompt: 'call news The tea is here.', clientNonce: 'news' });
  await vi.waitFor(async () => {
    const written = (await entriesOf('send-message')).at(-1);
    expect(written).toMatchObject({ streaming: false, message: { content: 'The tea is here.' } });
  });
  const [read] = (await entriesOf('tool-call')).filter(({ status }) => status === 'failed');
  expect(read?.summary).toContain('The voice call at voice-call:four is closed, so nobody heard that.');
});

test('requests that are still open when a call ends are answered in writing', async () => {
  await app.command('nudgeVoiceCall', { agentId, callId: 'three', request: 'long' });
  const over = { agentId, callId: 'three', isLive: false, closingLine: 'The call ended.' };
  for (let time = 0; time < 2; time++) await app.command('setVoiceCallPresence', over);
  const promises = (await entriesOf('send-message')).filter((entry) =>
    JSON.stringify(entry).includes('asked for on the call'),
  );
  expect(promises).toHaveLength(1);
});
