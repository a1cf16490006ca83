import { randomUUID } from 'node:crypto';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { Conversation } from '../conversations/conversations.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import type { Entry } from '../world/transcript.ts';
import { type DraftSample, draftSamplesOf, letterTo } from './draftSamples.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

const RETRY_AFTER_MS = 4000;
const WAITS = 'A draft to send';

const isDraft = (entry: Entry) => 'draft' in messageOf(entry);
const isOpen = (entry: Entry) => isDraft(entry) && entry.draftSendState === undefined;
function draftOf(entry: Entry) {
  const { draft } = messageOf(entry);
  return isUnknownRecord(draft) ? draft : {};
}

/** Without an answer the draft stays open: it can still be sent later. */
async function offer(turn: Turn, { message, ...entry }: DraftSample) {
  const answer = await turn.ask({ message, entry, reason: WAITS });
  if (answer === 'sent' || answer === 'discarded')
    await turn.say(answer === 'sent' ? 'It’s on its way.' : 'All right, I won’t.');
  return answer;
}

const plays: Record<string, Script> = {
  async revise(turn) {
    const last = turn.transcript.record.rows.findLast(({ entry }) => isDraft(entry))?.entry;
    if (!last) return turn.say('There is no draft to revise yet.');
    const body = String(draftOf(last).body)
      .replace(/\bcome\b/, 'please come round')
      .replace('before noon', 'between nine and twelve');
    const { draftRoute, draftRouteVerified } = last;
    await offer(turn, {
      draftRoute,
      draftRouteVerified,
      message: { ...messageOf(last), draft: { ...draftOf(last), body } },
    });
  },
  /** The first send is held back and then given up. The second goes out. */
  async retry(turn) {
    if (
      (await offer(turn, { ...draftSamplesOf(turn.account.identity).slack, isRateLimited: true })) !== 'held'
    )
      return;
    const held = turn.transcript.record.rows.findLast(
      ({ entry }) => entry.draftSendState === 'sending',
    )?.entry;
    if (!held) return;
    turn.transcript.update(held.id, { draftSendRetry: { retryAtMs: turn.now() + RETRY_AFTER_MS } });
    const givenUp = {
      draftSendState: undefined,
      draftSendRetry: undefined,
      draftSendRefused: true,
      draftSendRefusedReason: 'rate_limited',
    };
    await turn.wait(RETRY_AFTER_MS).finally(() => turn.transcript.update(held.id, givenUp));
  },
  async stack(turn) {
    const entry = { batchId: randomUUID() };
    const letters = ['Gwyn', 'Carys', 'Idris'].map((name) => letterTo(name, turn.account.identity));
    await Promise.all(letters.map((message) => turn.ask({ message, entry, reason: WAITS })));
  },
};

export const draft: Script = async (turn) => {
  const kind = turn.rest || 'email';
  const play = new Map(Object.entries(plays)).get(kind);
  if (play) return play(turn);
  const draftSamples = draftSamplesOf(turn.account.identity);
  const sample = new Map<string, DraftSample>(Object.entries(draftSamples)).get(kind);
  if (kind === 'reply') {
    const path = turn.putFile({
      name: 'Repairs.txt',
      bytes: new TextEncoder().encode('Kitchen tap: drips.\n'),
    });
    const attachments = [
      { path, filename: 'Repairs.txt' },
      { path: `${path}.gone`, filename: 'Quote.pdf' },
    ];
    await offer(turn, {
      ...draftSamples.reply,
      draftRoute: { ...draftSamples.reply.draftRoute, attachments },
    });
  } else if (sample) await offer(turn, sample);
  else await turn.say(`I can write these drafts: ${Object.keys({ ...draftSamples, ...plays }).join(', ')}.`);
};

/** Only the Bot says whom a private reply is for. */
const UNSENT_FIELDS = ['privateTo', 'recipientName'];

/** `sent` is the whole draft, as the user sends it. */
export function sendDraft(
  card: Card,
  sent: Readonly<Record<string, unknown>>,
  conversation: Conversation,
): CardOutcome {
  const shown = conversation.account.transcript(card.agentId, card.sessionId).find(card.entryId);
  const isHeld = shown?.isRateLimited === true && !shown.draftSendRefused;
  const settled = (entry: Entry) => {
    const fields = Object.entries(draftOf(entry)).map(([name, value]) => [
      name,
      UNSENT_FIELDS.includes(name) ? value : sent[name],
    ]);
    return {
      draftSendState: isHeld ? 'sending' : 'sent',
      message: { ...messageOf(entry), draft: Object.fromEntries(fields) },
    };
  };
  return settleCard(card, { isOpen, settled, answer: isHeld ? 'held' : 'sent' }, conversation);
}

export const discardDraft = (card: Card, conversation: Conversation): CardOutcome =>
  settleCard(
    card,
    { isOpen, settled: () => ({ draftSendState: 'discarded' }), answer: 'discarded' },
    conversation,
  );
