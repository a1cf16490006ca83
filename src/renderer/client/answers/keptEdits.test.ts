import { expect, onTestFinished, test, vi } from 'vitest';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { registryOver } from '../testing/storedTexts.ts';
import { answerKeyOf } from './answerKinds.ts';
import { createAnswersModule } from './answersModule.ts';
import { imageMarksKey, type MarkedImage } from './imageMarks.ts';

const letter = { agentId: 'bot', entryId: answerKeyOf('', 'letter') };

/** `held` are the conversations of the entries that the window has. */
async function openWindow(stored: Map<string, string>, held: Readonly<Record<string, string>> = {}) {
  const clock = createManualClock();
  const { members, ports, lifecycle } = createAnswersModule({
    registry: registryOver(stored),
    clock,
    transcript: { findEntrySessionId: (_, entryId) => held[entryId] ?? null },
  });
  onTestFinished(lifecycle.dispose);
  const enter = async (account: string) => {
    lifecycle.reset();
    await lifecycle.restore?.(account);
  };
  await enter('ada');
  return {
    ...members,
    ports,
    clock,
    enter,
    editsOf: () => members.localAnswers.get('draft-email-edits', letter),
  };
}

test('unsent edits and answers are the same in all windows, outlast them and account changes, and end when sent', async () => {
  const stored = new Map<string, string>();
  const main = await openWindow(stored);
  const popout = await openWindow(stored);
  main.localAnswers.record('draft-email-edits', letter, { body: 'My words' });
  const question = { agentId: 'bot', entryId: 'question' };
  main.localAnswers.record('widget-draft', question, { selected: ['a'], ownWords: 'And more' });
  const order = { agentId: 'bot', entryId: 'order' };
  const chosen = { paymentId: 'travel-card', contactId: 'studio' };
  main.localAnswers.record('order-choice', order, chosen);
  const pin = { kind: 'pin', point: { x: 0.5, y: 0 }, hue: 'red', comment: 'A hat' } as const;
  const pictures: MarkedImage[] = [{ source: '/bay.jpg', marks: [pin] }];
  main.localAnswers.record('image-marks', imageMarksKey('bot'), pictures);
  const description = { agentId: 'bot', entryId: answerKeyOf('profile', 'description') };
  const typed = { typed: 'Knows all trains', seen: [''] };
  main.localAnswers.record('profile-edit', description, { ...typed, state: 'saving' });
  main.localAnswers.record('approval-draft', letter, { command: 'a secret' });
  await vi.waitFor(() => expect(popout.editsOf()).toEqual({ body: 'My words' }));

  await main.enter('bo');
  expect(main.editsOf()).toBeUndefined();
  await main.enter('ada');
  const later = await openWindow(stored);
  expect([main.editsOf(), later.editsOf()]).toEqual([{ body: 'My words' }, { body: 'My words' }]);
  expect([...stored.values()].join()).not.toContain('secret');

  expect(later.localAnswers.get('widget-draft', question)?.ownWords).toBe('And more');
  expect(later.localAnswers.get('order-choice', order)).toEqual(chosen);
  expect(later.localAnswers.get('image-marks', imageMarksKey('bot'))).toEqual(pictures);
  // Nobody waits for that save any more, so the edit is open again.
  expect(later.localAnswers.get('profile-edit', description)).toEqual({ ...typed, state: 'typing' });
  main.localAnswers.clear('profile-edit', description);
  main.localAnswers.clear('image-marks', imageMarksKey('bot'));

  for (const id of ['question', 'order']) {
    const after = { id, kind: 'send-message', message: { type: 'widget' }, respondedValue: 'a' } as const;
    main.ports.entriesFeed?.onUpdated?.({ agentId: 'bot', sessionId: '', before: undefined, after });
  }
  const message = { type: 'email-draft' };
  const sent: TranscriptEntry = { id: 'letter', kind: 'send-message', message, draftSendState: 'sent' };
  main.ports.entriesFeed?.onUpdated?.({ agentId: 'bot', sessionId: '', before: undefined, after: sent });
  await main.ports.storeLastWrites?.();
  await vi.waitFor(() => expect(popout.editsOf()).toBeUndefined());
  expect([main.editsOf(), stored.size]).toEqual([undefined, 0]);
});

test('the card chosen in a wallet keeps its name, and one that was stored by its id alone is still read', async () => {
  const stored = new Map<string, string>();
  const { localAnswers, clock } = await openWindow(stored);
  const [jacket, flask] = ['jacket', 'flask'].map((entryId) => ({ agentId: 'bot', entryId }));
  const chosen = { id: 'travel', name: 'Travel card', last4: '4444' };
  localAnswers.record('virtual-card-method', jacket!, chosen);
  localAnswers.record('virtual-card-method', flask!, 'travel' as never);
  await clock.advance(500);
  const later = (await openWindow(stored)).localAnswers;
  expect(later.get('virtual-card-method', jacket!)).toEqual(chosen);
  expect(later.get('virtual-card-method', flask!)).toEqual({ id: 'travel' });
});

test('an edit is stored though its window ended at once, and though a write failed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const stored = new Map<string, string>();
  const main = await openWindow(stored);
  // Its clock stands still, so it stores nothing.
  const popout = await openWindow(stored);
  popout.localAnswers.record('draft-email-edits', letter, { body: 'My words' });
  await vi.waitFor(() => expect(main.editsOf()).toEqual({ body: 'My words' }));

  vi.spyOn(stored, 'set').mockImplementationOnce(() => {
    throw new Error('disk');
  });
  await main.clock.advance(500);
  expect(stored.size).toBe(0);
  await main.clock.advance(2_000);
  expect((await openWindow(stored)).editsOf()).toEqual({ body: 'My words' });
});

test('clearing a thread keeps what was typed in the main chat and the Bot’s profile', async () => {
  const { localAnswers, ports } = await openWindow(new Map(), { question: '', errand: 'other' });
  const begun = { selected: [], ownWords: 'Tuesday' };
  // The window hasn't loaded the entry `old`, and no longer holds `gone`.
  const bare = ['question', 'errand', 'old', 'gone'];
  const keys = [...bare, answerKeyOf('', 'letter'), answerKeyOf('thread', 'letter')];
  for (const entryId of keys) localAnswers.record('widget-draft', { agentId: 'bot', entryId }, begun);
  const profile = { agentId: 'bot', entryId: answerKeyOf('profile', 'name') };
  localAnswers.record('profile-edit', profile, { typed: 'Otis', state: 'typing', seen: [] });

  const left = () => localAnswers.listOf('widget-draft').map(({ key }) => key.entryId);
  ports.entriesFeed?.onCleared?.('bot', 'thread', new Set(['gone']));
  expect(left()).toEqual(['question', 'errand', 'old', answerKeyOf('', 'letter')]);
  ports.entriesFeed?.onCleared?.('bot', '', new Set());
  expect(left()).toEqual(['errand']);
  expect(localAnswers.get('profile-edit', profile)?.typed).toBe('Otis');
});

test('words that couldn’t be stored when their account left return with it, and never replace newer ones', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let isFull = true;
  class Disk extends Map<string, string> {
    override set(key: string, text: string) {
      if (isFull) throw new Error('The disk is full');
      return super.set(key, text);
    }
  }
  const { localAnswers, clock, enter, editsOf } = await openWindow(new Disk());
  const leaveAndReturn = async () => {
    await enter('bo');
    await enter('ada');
  };
  localAnswers.record('draft-email-edits', letter, { body: 'Old' });
  await leaveAndReturn();
  expect(editsOf()).toEqual({ body: 'Old' });

  isFull = false;
  localAnswers.record('draft-email-edits', letter, { body: 'New' });
  await clock.advance(60_000);
  await leaveAndReturn();
  expect(editsOf()).toEqual({ body: 'New' });
});
