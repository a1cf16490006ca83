import { afterAll, expect, test, vi } from 'vitest';
import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import {
  DraftsAndApprovalsMethods,
  OrvoBotLabelerQuestionAction as Action,
} from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { TranscriptsMethods } from '../../proto/duzaziru/v1/transcripts_pb.js';
import { startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp, type SeenEntry } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

const cloud = await startLocalCloud({ clock: hastyClock });
afterAll(() => cloud.stop());
const app = await openTestApp(cloud);
const events = await app.openEvents();
const nextEntry = async (fits: (entry: SeenEntry) => unknown) =>
  (await events.until(({ payload }) => payload.entry && fits(payload.entry))).payload.entry;

test('the user’s reaction is set, replaced and removed without touching the Bot’s', async () => {
  await app.command('sendPrompt', { agentId: botIds.box, prompt: 'react', clientNonce: 'react' });
  const entryId = (await nextEntry((entry) => entry.reactions))?.id;
  const react = async (emoji: string) => {
    await app.command('reactToMessage', { agentId: botIds.box, entryId, emoji });
    return (await nextEntry(({ id }) => id === entryId))?.reactions;
  };
  const bots = { emoji: '👍', by: botIds.box, name: 'Box Bot' };
  expect(await react('👍')).toEqual([bots, { emoji: '👍', by: 'me' }]);
  expect(await react('🎉')).toEqual([bots, { emoji: '🎉', by: 'me' }]);
  expect(await react('🎉')).toEqual([bots]);
});

test('a vote can be taken back until it is submitted', async () => {
  await app.command('sendPrompt', { agentId: botIds.box, prompt: 'feedback', clientNonce: 'feedback' });
  const entryId = (await nextEntry(({ kind }) => kind === 'feedback'))?.id;
  const vote = async (action: string) => {
    await app.command('voteFeedback', { agentId: botIds.box, entryId, action });
    return nextEntry(({ id }) => id === entryId);
  };
  await vote('up');
  expect(await vote('revert')).not.toHaveProperty('sentiment');
  await vote('down');
  expect(await vote('submit')).toMatchObject({ state: 'submitted', sentiment: 'down' });
  await expect(vote('revert')).rejects.toThrow('feedback/closed');
});

test('a labeler question accepts only its own answers', async () => {
  const agentId = botIds.server;
  await app
    .client('OrvoBotService', ChatTurnsMethods)
    .sendOrvoBotUserMessage({ agentId, text: 'labeler', messageId: 'n' });
  const newest = async () => {
    const { entries } = await app
      .client('OrvoBotService', TranscriptsMethods)
      .listOrvoBotTranscriptEntries({ agentId, limit: 1 });
    return JSON.parse(new TextDecoder().decode(entries[0]?.body)) as SeenEntry;
  };
  await vi.waitUntil(async () => (await newest()).kind === 'labeler-question');
  const entryId = (await newest()).id;
  const answer = (answerId: string) =>
    app
      .client('OrvoBotService', DraftsAndApprovalsMethods)
      .answerOrvoBotLabelerQuestion({ agentId, entryId, answerId, action: Action.ANSWER });
  expect((await answer('perhaps')).refusal?.failureCode).toBe('labeler/unknown-answer');
  expect((await answer('yes')).refusal).toBeUndefined();
  expect(await newest()).toMatchObject({ state: 'answered', answer: 'yes' });
});
