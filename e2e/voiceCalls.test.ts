import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { firstEmail } from '../src/local-cloud/sign-in/website.ts';
import { speechLike } from '../src/local-cloud/speech/speechLike.ts';
import { wavOf } from '../src/local-cloud/speech/wavFile.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const RATE = 48_000;

const microphone = join(tmpdir(), `voice-calls-${process.pid}.wav`);

/** Sets what every microphone that is opened from now on hears. */
function letCallerSay(words: string | null) {
  const sound = new Int16Array(60 * RATE);
  if (words !== null) sound.set(speechLike(words, { sampleRate: RATE }).samples, RATE);
  writeFileSync(microphone, wavOf({ samples: sound, sampleRate: RATE }));
}

letCallerSay(null);
const app = journey({ world: {}, signedIn: true, microphone });
const name = 'Box Bot';
const button = (label: string) => app.page.getByRole('button', { name: label, exact: true });
const panel = () => app.page.getByRole('region', { name: `Call with ${name}` });
const records = () => app.page.getByRole('region', { name: 'Voice call', exact: true });

test('a Bot takes on a task during a call, and reports the result', async () => {
  await app.cloud.control.scriptCaller({ lines: ['task Count the boats'] });
  await app.chat.botRow(name).click();
  await app.page.evaluate(() => {
    const { mediaDevices } = navigator;
    const { getUserMedia } = mediaDevices;
    mediaDevices.getUserMedia = async (wish) => {
      const stream = await getUserMedia.call(mediaDevices, wish);
      const lose = () => {
        const track = stream.getTracks()[0]!;
        track.stop();
        track.dispatchEvent(new Event('ended'));
      };
      addEventListener('microphone-lost', lose, { once: true });
      return stream;
    };
  });
  await button(`Call ${name}`).click();
  await panel().getByText(`Hello, ${name} speaking.`).waitFor();
  // Speaking sooner would interrupt the Bot, maybe before its first word. The call goes on with another microphone.
  letCallerSay('please do it now');
  await app.page.evaluate(() => dispatchEvent(new Event('microphone-lost')));
  await panel().getByText('I’m on it.').waitFor();
  await panel().getByText('Count the boats', { exact: true }).waitFor();
  letCallerSay(null);
});

test('a call that loses its connection reconnects, and continues the same conversation', async () => {
  const { control } = app.cloud;
  // Without this fault, the call may reconnect before anybody can see that it was cut.
  await control.setFault({ call: 'MintTambVoiceCallSecret', does: { kind: 'hold-reply' } });
  await control.disturbCalls({ kind: 'cut' });
  await panel().getByText('Reconnecting').waitFor();
  await control.clearFaults();
  await panel().getByText('Reconnecting').waitFor({ state: 'detached' });
  // Written words reach the call too. In a new conversation, the Bot would greet first.
  await app.chat.send('story');
  await panel().getByText('There was once').waitFor();
  expect(await panel().getByText('Hello').count()).toBe(1);
  await button('Hang up').click();
  await records().getByRole('button', { name: 'Show the transcript' }).click();
  await records().getByText('Handed over: Count the boats').waitFor();

  await button('Good').click();
  await app.page.keyboard.type('It got the boats right');
  await app.page.keyboard.press('Enter');
  const [feedback] = await app.cloud.control.waitForCalls({ call: 'SubmitFeedback', count: 1 });
  expect(feedback?.body).toMatchObject({
    message: 'It got the boats right',
    conversationId: botIds.box,
    voiceCall: { isGood: true, callId: expect.stringMatching(/^call-/) },
  });
  await button('Good').waitFor({ state: 'detached' });
});

test('a call that is ended by a reload is listed in the chat once', async () => {
  await button(`Call ${name}`).click();
  await panel().getByText('Hello').waitFor();
  await app.page.reload();
  await records().nth(1).waitFor();
  const entries = await app.cloud.control.entries({ email: firstEmail, agentId: botIds.box });
  expect(entries.filter(({ kind }) => kind === 'voice-call')).toHaveLength(2);
});

test('the user can get back to a running call from the settings', async () => {
  await button(`Call ${name}`).click();
  await panel().getByText('Hello').waitFor();
  // The settings open over another view, which already shows the way back.
  await button('Marketplace').click();
  await button(`Voice chat in progress, with ${name}`).waitFor();
  await app.page.keyboard.press('Control+,');
  await app.page.getByRole('dialog', { name: 'Settings' }).waitFor();
  await button(`Voice chat in progress, with ${name}`).click();
  await button('Hang up').click();
  await panel().waitFor({ state: 'detached' });
});

test('a call that breaks off is reported while another Bot’s chat is open', async () => {
  await button(`Call ${name}`).click();
  await panel().getByText('Hello').waitFor();
  await app.chat.botRow('Server Bot').click();
  await app.cloud.control.disturbCalls({ kind: 'refused' });
  await app.page.getByRole('alert').getByText(`The call with ${name} was cut off`).waitFor();
  await app.chat.botRow(name).click();
});

test('a call that a Bot offers starts only when the user presses, and asks before it ends another call', async () => {
  await button(`Call ${name}`).click();
  await panel().getByText('Hello').waitFor();
  await app.chat.botRow('Server Bot').click();
  await app.chat.send('act voice-call');
  await button('Call').waitFor();
  // A press made just as the offer appears isn't meant for it, and makes it appear again.
  await app.page.waitForTimeout(600);
  await button('Call').click();
  await button('Cancel').click();
  await app.chat.botRow(name).click();
  await button('Hang up').click();
  await panel().waitFor({ state: 'detached' });
});

test('a call started in another window ends this window’s call', async () => {
  await button(`Call ${name}`).click();
  await panel().getByText('Hello').waitFor();
  const [popout] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.server, at: null }),
  ]);
  await popout.getByRole('button', { name: 'Call Server Bot' }).click();
  await popout.getByRole('button', { name: 'Hang up and call' }).click();
  await popout.getByText('Hello, Server Bot speaking.').waitFor();
  await panel().waitFor({ state: 'detached' });
  await expect.poll(() => button('Dictate').getAttribute('aria-disabled')).toBe('true');
  // A window that closes can't report the end of its call.
  await popout.close();
  await expect.poll(() => button('Dictate').getAttribute('aria-disabled')).toBe(null);
});

test('a call without a network says that the user is offline', async () => {
  await app.cloud.control.setReachable({ isReachable: false });
  await button(`Call ${name}`).click();
  await app.page.getByRole('alert').getByText('You’re offline').waitFor();
  await app.cloud.control.setReachable({ isReachable: true });
  await button('Call again').click();
  await panel().getByText('Hello').waitFor();
  await button('Hang up').click();
});

test('a user who has used up their calls is told when they can call again', async () => {
  await app.cloud.control.setHabits({ voice: { isUsageSpent: true } });
  await button(`Call ${name}`).click();
  await app.page.getByText('You can call again on').waitFor();
  await button('Back to chat').click();
  await button(`Call ${name}`).waitFor();
});

test('the user ends a phone call that a Bot in the box has placed', async () => {
  await app.chat.send('phone call');
  const placeOfHangUp = async () => (await button('Hang up').boundingBox())?.x;
  const place = await placeOfHangUp();
  await button('Put me through').and(app.page.locator(':enabled')).waitFor();
  expect(await placeOfHangUp()).toBe(place);
  await button('Hang up').click();
  await app.cloud.control.waitForCalls({ call: 'HangUpOrvoBotOutboundCall', count: 1 });
  await button('Hang up').waitFor({ state: 'detached' });
});
