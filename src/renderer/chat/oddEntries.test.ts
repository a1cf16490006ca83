import { afterAll, expect, test } from 'vitest';
import type { TranscriptEntry } from '../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { startLocalCloud } from '../../local-cloud/startLocalCloud.ts';
import { hastyClock, openTestApp, type SeenEntry } from '../../local-cloud/testing/testApp.ts';
import { seededId } from '../../local-cloud/world/setup/startingIds.ts';
import { isAskedAgain, isSettledEntry } from '../client/answers/settledEntries.ts';
import { shownReactionsOf } from '../client/reactions/entryReactions.ts';
import { readAloudTextOf } from '../client/speech/playback/readAloudText.ts';
import { entriesFrom } from '../client/transcript/placeEvent.ts';
import { collectGalleryMedia } from '../media/gallery.ts';
import { texts } from '../platform/messages/activeCatalog.ts';
import { cardFactsOf } from './cards/message/findCardFacts.ts';
import { cloudAgentRunIdsOf } from './cloud-agents/launches.ts';
import { pullRequestCandidatesOf } from './cloud-agents/pullRequestCandidates.ts';
import { recentUserPromptsOf } from './composer/intake/recentUserPrompts.ts';
import { quotedPreviewOf } from './entry-views/reply-quote/replyPreview.ts';
import { findMatches } from './find/findMatches.ts';
import { closingLinkBotIdOf } from './links/closingBotLink.ts';
import { lastSaidOf } from './page-stage/chatLine.ts';
import { baseEntryHeight } from './plane/estimates/entryHeights.ts';
import { buildTranscriptEstimator } from './plane/estimates/transcriptEstimator.ts';
import { createEntryFacts } from './plane/models/entryFacts.ts';
import { baseSignatureOf, createRowModels } from './plane/models/rowModels.ts';
import { findWaitingEntries } from './rows/openQuestion.ts';
import { createRowModel } from './rows/rowModel.ts';
import { spliceSetupChips } from './rows/setup/spliceChips.ts';

const cloud = await startLocalCloud({ clock: hastyClock, newAccounts: { bots: 100 } });
afterAll(() => cloud.stop());

/** Together they write entries of nearly every kind. */
const PROMPTS = `
  markdown, picture, link, card, card flights, card shopping, calendar, order, app, visual, events, notice, exchange,
  reply, work, react, feedback, labeler, launch, launch app, canvas, ask, approve stack, consent, tool, grant,
  permission, connect, connect many, form, login, secret, phone call, draft email, draft slack, draft stack,
  draft meeting, setup, unknown`
  .trim()
  .split(/,\s+/);

/** Fields that services add in other situations. */
const FURTHER = {
  ...{ seq: 4, timestampMs: 5, replyTo: 'a', replyQuote: 'a', clientNonce: 'n', batchId: 'b', taskId: 't' },
  author: { id: 'a', kind: 'user', name: 'Ada' },
  targeted: { forUser: { authId: 'b', name: 'Bo' }, roomLineId: 'r' },
  reactions: [{ emoji: '🎉', reactors: [{ id: 'a', name: 'Ada' }] }],
  ...{ respondedValue: 'a', formResolution: 'submitted', formFieldOutcomes: [{ id: 'a', filled: true }] },
};

let nested: unknown = 'deep';
for (let level = 0; level < 20_000; level++) nested = [nested];
const ODD = [null, -5, 'x', '\ud800', [null], {}, { toString: 1, valueOf: 1 }, nested];

/** Copies of the value, each with one of its members, however deep, replaced by an odd thing. */
function spoiled(value: unknown): unknown[] {
  if (Array.isArray(value))
    return value
      .slice(0, 2)
      .flatMap((item, index) => [...ODD, ...spoiled(item)].map((odd) => value.with(index, odd)));
  if (!isUnknownRecord(value)) return [];
  return Object.entries(value).flatMap(([name, member]) =>
    [...ODD, ...spoiled(member)].map((odd) => ({ ...value, [name]: odd })),
  );
}

const viewer = { viewerAuthId: 'me', viewerIsOwner: true };
const foldOptions = {
  ...{ translate: texts.get(), today: new Date(), unreadBoundaryAt: 5, groupChatViewer: { authId: 'me' } },
  ...{ rendersMcpApps: true, rendersPageWidgets: true, rendersCloudAgentPeers: true },
};

/** Runs everything that reads a whole conversation, which no row’s error boundary covers. */
function readConversation(entries: readonly TranscriptEntry[]) {
  const fold = createRowModel().fold(
    spliceSetupChips(entries, () => () => undefined, false),
    foldOptions,
  );
  const estimate = buildTranscriptEstimator(baseEntryHeight, {
    staleWidgetIds: createEntryFacts()(entries).staleWidgetIds,
    cardFacts: cardFactsOf(entries, viewer),
    measuredProse: null,
    canAnswerCards: true,
  });
  const presentation = { estimate, remembered: new Map(), viewer, unreadLine: null, hasOlder: false };
  const models = createRowModels().project(fold, presentation);
  models.forEach(baseSignatureOf);
  findMatches(entries, 'a', 'en');
  lastSaidOf(entries, 'Why');
  findWaitingEntries(entries, viewer.viewerAuthId);
  recentUserPromptsOf(entries);
  cloudAgentRunIdsOf(entries, true);
  pullRequestCandidatesOf(entries, []);
  collectGalleryMedia(entries);
  for (const entry of entries) {
    quotedPreviewOf(entry, entry.replyQuote);
    closingLinkBotIdOf(entry);
    readAloudTextOf(entry);
    shownReactionsOf(entry, undefined);
    isSettledEntry(entry);
    isAskedAgain(entry);
  }
  return models;
}

test('a conversation survives odd values in the fields of its entries', async () => {
  const app = await openTestApp(cloud);
  const events = await app.openEvents();
  // Each prompt goes to its own Bot, since many wait for an answer. Every third Bot is skipped: it lives on the server.
  for (const [index, prompt] of PROMPTS.entries())
    await app.command('sendPrompt', {
      agentId: seededId(`Bot ${index + Math.floor(index / 2) + 1}`),
      prompt,
      clientNonce: prompt,
    });
  const samples = new Map<string, SeenEntry>();
  await events.until(({ payload: { entry } }) => {
    if (!entry) return false;
    const { kind, event, message } = entry;
    const type = isUnknownRecord(event) ? event.type : message?.type;
    samples.set([kind, type, message && 'cards' in message].join(), entry);
    return samples.size === 36;
  });

  const entries = entriesFrom(
    [...samples.values()]
      .flatMap((sample) => spoiled({ ...FURTHER, ...sample }))
      .map((entry, index) =>
        isUnknownRecord(entry) && typeof entry.id === 'string' ? { ...entry, id: `${index}` } : entry,
      ),
  );
  const models = readConversation(entries);
  expect(models.length).toBeGreaterThan(1000);
  expect(models.filter(({ bodyPx }) => !(bodyPx >= 0 && bodyPx < Infinity))).toEqual([]);
});
