import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { speechLike } from '../src/local-cloud/speech/speechLike.ts';
import { wavOf } from '../src/local-cloud/speech/wavFile.ts';
import { botIds } from '../src/local-cloud/world/setup/startingIds.ts';
import { accessibilityFaults } from './harness/accessibilityFaults.ts';
import { askHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

const microphone = join(mkdtempSync(join(tmpdir(), 'speech-')), 'microphone.wav');
writeFileSync(
  microphone,
  wavOf(speechLike('somebody speaks for quite a while '.repeat(5), { sampleRate: 48_000 })),
);

const app = journey({ world: 'everyday', signedIn: true, microphone, expects: [/unavailable/] });

/**
 * Dispatched in the page, and all at once: a busy driver would hold the keys for long, and a busy page hear words
 * between two taps.
 */
const tapShortcut = ({ times = 1 } = {}) =>
  app.page.evaluate((taps) => {
    const key = { key: 'd', code: 'KeyD', ctrlKey: true, bubbles: true, cancelable: true };
    for (let tap = 0; tap < taps; tap++)
      for (const type of ['keydown', 'keyup'])
        document.activeElement!.dispatchEvent(new KeyboardEvent(type, key));
  }, times);

const button = (name: string) => app.page.getByRole('main').getByRole('button', { name, exact: true });

test('dictated words land at the caret, and what is typed meanwhile stays', async () => {
  const { keyboard } = app.page;
  await app.cloud.control.setHabits({ speech: { dictated: 'bring the dog' } });
  await app.chat.botRow('Juniper').click();
  const editor = app.page.getByRole('main').locator('[contenteditable="true"]');
  await editor.click();
  await keyboard.type('Can we to the cottage');
  for (const _ of ' to the cottage') await keyboard.press('ArrowLeft');
  await tapShortcut();
  await editor.locator('.tamb-dictated-words', { hasText: 'bring the dog' }).waitFor();
  await keyboard.press('End');
  await keyboard.type('?');
  await button('Stop dictating').click();
  await expect.poll(app.chat.draft).toBe('Can we bring the dog to the cottage?');
});

test('dictation stopped at once leaves no words, and a reload keeps the words heard so far', async () => {
  await tapShortcut({ times: 2 });
  await button('Dictate').waitFor();
  expect(await app.chat.draft()).toBe('Can we bring the dog to the cottage?');

  await button('Dictate').click();
  await app.page.locator('.tamb-dictated-words', { hasText: 'dog' }).waitFor();
  await app.page.reload();
  await app.chat.botRow('Juniper').click();
  await app.page.getByRole('main', { name: 'Juniper' }).waitFor();
  await button('Dictate').waitFor();
  await expect.poll(app.chat.draft).toMatch(/^Can we bring the dog to the cottage\? bring/);
});

test('dictation ends when the user opens the settings or another chat', async () => {
  const { keyboard } = app.page;
  for (const leave of [() => keyboard.press('Control+,'), () => app.chat.botRow('Marlow').click()]) {
    await button('Dictate').click();
    await app.page.locator('.tamb-dictated-words', { hasText: 'dog' }).waitFor();
    await leave();
    await app.page.locator('.tamb-dictated-words').waitFor({ state: 'detached' });
    await keyboard.press('Escape');
    // Coming back at once would continue the dictation.
    await button('Dictate').waitFor();
    await app.chat.botRow('Juniper').click();
    await app.page.getByRole('main', { name: 'Juniper' }).waitFor();
  }
  await expect.poll(app.chat.draft).toMatch(/dog bring the dog$/);
});

test('switching Bots while dictating leaves the words behind, and a prompt to the new Bot is sent at once', async () => {
  const { keyboard } = app.page;
  await button('Dictate').click();
  await app.page.locator('.tamb-dictated-words', { hasText: 'dog' }).waitFor();
  await app.chat.botRow('Marlow').click();
  await app.page.getByRole('main', { name: 'Marlow' }).waitFor();
  await keyboard.type('Hello');
  await keyboard.press('Enter');
  await keyboard.type('And then');
  await app.chat.said('You', 'Hello').waitFor();
  expect(await app.chat.draft()).toBe('And then');
  for (const _ of 'And then') await keyboard.press('Backspace');
  await app.chat.botRow('Juniper').click();
  await app.page.getByRole('main', { name: 'Juniper' }).waitFor();
});

test('dictation in a new chat moves to the chosen Bot, and continues while a new Bot is being created', async () => {
  const { keyboard } = app.page;
  const heard = app.page.locator('.tamb-dictated-words', { hasText: 'dog' });
  const openNewChat = async () => {
    await app.page.getByRole('button', { name: 'New Bot' }).click();
    await app.page.getByRole('menuitem', { name: 'New chat' }).click();
    // Until then, the chat before it shows the same buttons.
    await app.page.getByRole('main').locator('input').first().waitFor();
  };
  await openNewChat();
  await button('Dictate').click();
  await heard.waitFor();
  await app.page.getByRole('main').locator('input').first().fill('Pip');
  await keyboard.press('Enter');
  await app.page.getByRole('main', { name: 'Pip' }).waitFor();
  await button('Stop dictating').click();
  await expect.poll(app.chat.draft).toBe('bring the dog');

  await app.cloud.control.setFault({ call: 'createAgent', times: 1, does: { kind: 'hold-reply' } });
  await openNewChat();
  await keyboard.type('Fern');
  await keyboard.press('Enter');
  await button('Dictate').click();
  await heard.waitFor();
  await app.cloud.control.clearFaults();
  await app.page.getByRole('main', { name: 'Fern' }).waitFor();
  await button('Stop dictating').click();
  await expect.poll(app.chat.draft).toBe('bring the dog');
  await app.chat.botRow('Juniper').click();
  await app.page.getByRole('main', { name: 'Juniper' }).waitFor();
});

test('dictating in a second window ends the first one’s dictation, but keeps its words', async () => {
  const { keyboard } = app.page;
  await app.page.getByRole('main').locator('[contenteditable="true"]').click();
  await keyboard.press('Control+a');
  await keyboard.press('Backspace');
  await button('Dictate').click();
  await app.page.locator('.tamb-dictated-words', { hasText: 'dog' }).waitFor();
  const [popout] = await Promise.all([
    app.page.context().waitForEvent('page'),
    askHost(app.page, 'openChatPopout', { agentId: botIds.marlow, at: null }),
  ]);
  await popout.getByRole('button', { name: 'Dictate', exact: true }).click();
  await popout.getByRole('button', { name: 'Stop dictating' }).waitFor();
  await button('Dictate').waitFor();
  expect(await app.chat.draft()).toMatch(/^bring/);
  await popout.close();
});

test('dictation continues with another microphone if one is lost, and keeps its words if none is left', async () => {
  /** As when a headset is switched off. */
  const loseMicrophone = ({ isOnlyOne }: { isOnlyOne: boolean }) =>
    app.page.evaluate((isLast) => {
      const { mediaDevices } = navigator;
      const { getUserMedia } = mediaDevices;
      mediaDevices.getUserMedia = async (wish) => {
        if (isLast) throw new DOMException('There is none', 'NotFoundError');
        const stream = await getUserMedia.call(mediaDevices, wish);
        Object.assign(globalThis, { lastTrack: stream.getTracks()[0] });
        return stream;
      };
      (globalThis as { lastTrack?: MediaStreamTrack }).lastTrack?.dispatchEvent(new Event('ended'));
    }, isOnlyOne);
  const lastTrack = () =>
    app.page.evaluate(() => (globalThis as { lastTrack?: MediaStreamTrack }).lastTrack?.id);
  await loseMicrophone({ isOnlyOne: false });
  await button('Dictate').click();
  await app.page.locator('.tamb-dictated-words', { hasText: 'dog' }).waitFor();
  const first = await lastTrack();
  await loseMicrophone({ isOnlyOne: false });
  await expect.poll(lastTrack).not.toBe(first);
  await button('Stop dictating').waitFor();
  await loseMicrophone({ isOnlyOne: true });
  await app.page.getByText('No microphone found.').waitFor();
  expect(await app.chat.draft()).toMatch(/dog$/);
  // Gives the next steps their microphone back.
  await app.page.reload();
  await button('Dictate').waitFor();
});

test('reading an answer aloud pauses when a call starts', async () => {
  const readAloud = async (words: string) => {
    // When a window opens or closes under the desktop's own pointer, the driver's pointer leaves the message.
    const point = async () => {
      await app.page.getByRole('log').getByText(words).hover();
      return button('Read aloud').count();
    };
    await expect.poll(point).toBe(1);
    await button('Read aloud').click();
  };
  const strip = app.page.getByRole('group', { name: 'Read aloud' });
  await readAloud('Have a good walk');
  // On a busy computer, these few words may already have been read out.
  await strip.getByRole('button', { name: /^(Pause|Play) voice memo$/ }).waitFor();
  // The strip may float over long answers only.
  expect(await strip.getAttribute('data-floats')).toBe(null);
  await strip.getByRole('button', { name: 'Show transcript' }).click();
  expect(await accessibilityFaults(app.page)).toEqual([]);
  // Long enough to be still under way when the call comes.
  await readAloud('Low tide is at 12:40');
  await strip.getByRole('button', { name: 'Pause voice memo' }).waitFor();
  await button('Call Juniper').click();
  await strip.getByRole('button', { name: 'Play voice memo' }).waitFor();
  await button('Hang up').click();
});

test('a voice memo can be recorded and sent, and shows its transcript on demand', async () => {
  const { keyboard } = app.page;
  await app.page.getByRole('main').locator('[contenteditable="true"]').click();
  await keyboard.press('Control+a');
  await keyboard.press('Backspace');
  await button('More microphone options').click();
  // The microphones load late, and move the items of the menu, which opens at the foot of the window.
  await app.page.getByRole('menuitemradio').last().hover();
  await app.page.getByRole('menuitem', { name: 'Record a voice memo' }).click();
  // The timer runs once the microphone is open.
  await app.page.getByRole('status', { name: 'Recording voice memo' }).locator('time').waitFor();
  // About as long as it takes to say the words.
  await app.page.waitForTimeout(1500);
  await button('Send').click();
  const memo = app.page.getByRole('group', { name: 'Voice memo' });
  await memo.getByRole('button', { name: 'Show transcript' }).click();
  await memo.getByText('bring the dog').waitFor();
});

test('dictation says when the speech service fails', async () => {
  await app.cloud.control.setFault({ call: 'StreamStt', does: backendRefusal('unavailable') });
  await button('Dictate').click();
  await app.page.getByText('An error occurred with voice input.').waitFor();
});

test('a Bot gets another voice, by keyboard', async () => {
  const { keyboard } = app.page;
  await button('Details of Juniper').click();
  const voice = app.page.getByRole('button', { name: /^Voice: / });
  await voice.press('Enter');
  await app.page.getByRole('button', { name: 'Default', exact: true }).focus();
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');
  expect(await accessibilityFaults(app.page)).toEqual([]);
  await keyboard.press('Escape');
  await expect.poll(() => voice.textContent()).toBe('Alder');
  expect(await app.cloud.control.waitForCalls({ call: 'SetOrvoBotAgentVoice', count: 1 })).toMatchObject([
    { body: { voiceId: 'alder' } },
  ]);
});
