import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Clock, Handle } from '../../../foundation/clock.ts';
import { avatarColors } from '../../../foundation/model/bots/avatarColors.ts';
import { allAvatarShapes } from '../../../foundation/model/bots/avatarShapes.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { createKeyedTtlPolicy } from '../../../foundation/timing/keyedTtl.ts';
import { choice, flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMapped } from '../../../foundation/validate/payload.ts';
import {
  type Checked,
  rpcArray,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcUnion,
} from '../../../foundation/validate/rpcValidator.ts';
import { captureError } from '../../platform/errorReports.ts';
import { draftModeOf } from '../entries/draftEntry.ts';
import { sliceDescriptor } from '../persistence/sliceKeys.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { createWriteQueue } from '../persistence/writeQueue.ts';
import type { ThreadId } from '../transcript/transcriptKey.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import { chatKeyOf } from '../entries/entryThreads.ts';
import { answerKeyOf } from './answerKinds.ts';
import { markedImage } from './imageMarks.ts';
import type { LocalAnswersStore } from './localAnswers.ts';

const optionalText = rpcOptional(text);
const emailEdits = rpcObject({
  from: optionalText,
  to: optionalText,
  cc: optionalText,
  subject: optionalText,
  body: optionalText,
  removedSignatureHtml: optionalText,
});
/** A save that is under way ends with its window, so to all others the words are still being typed. */
const profileEdit = rpcObject({
  typed: text,
  state: choice('typing', 'refused', 'overtaken'),
  seen: rpcArray(text),
});
/** Earlier versions have stored the id alone. */
const walletMethod = rpcUnion(
  payloadMapped(text, (id) => ({ id })),
  rpcObject({ id: text, name: optionalText, brand: optionalText, last4: optionalText }),
);
const appearance = rpcObject({ shape: choice(...allAvatarShapes), color: choice(...avatarColors) });
const edits = rpcObject({
  'appearance-saved': rpcOptional(appearance),
  'draft-body': optionalText,
  'draft-email-edits': rpcOptional(emailEdits),
  'draft-mark-internal': rpcOptional(flag),
  'image-marks': rpcOptional(rpcArray(markedImage)),
  'order-choice': rpcOptional(rpcObject({ contactId: optionalText, paymentId: optionalText })),
  'profile-edit': rpcOptional(profileEdit),
  'virtual-card-method': rpcOptional(walletMethod),
  'widget-draft': rpcOptional(rpcObject({ selected: rpcArray(text), ownWords: text })),
  'zell-draft-removed-media': rpcOptional(rpcArray(text)),
});
const editedDraft = rpcObject({ agentId: nonEmptyText, entryId: nonEmptyText, edits });
const news = rpcObject({ accountSlot: nonEmptyText, key: nonEmptyText, edited: rpcNullable(editedDraft) });

type EditedDraft = Checked<typeof editedDraft>;

const kinds = [
  'appearance-saved',
  'draft-body',
  'draft-email-edits',
  'draft-mark-internal',
  'image-marks',
  'order-choice',
  'profile-edit',
  'virtual-card-method',
  'widget-draft',
  'zell-draft-removed-media',
] as const satisfies (keyof EditedDraft['edits'])[];
const noEdits: EditedDraft['edits'] = Object.fromEntries(kinds.map((kind) => [kind, undefined]));

const { schemaVersion } = sliceDescriptor('local-answers');
const TYPING_MS = 400;

interface AccountEdits {
  slot: string;
  known: Map<string, EditedDraft>;
  unwritten: Set<string>;
  write(): Promise<void>;
}

/**
 * Stores what the user has changed in a Bot's draft, begun to answer to its question, marked on its pictures or typed
 * for its name or description. Unlike the other answers, these go through the host and are the same in all windows.
 * Otherwise a draft would show the Bot's own words again, ready to be sent, and an order would show the card and the
 * address that the Bot offered, not those that the user chose. A saved appearance is kept too, since no transcript
 * tells of it. Each window that shows a change also stores it, since the one that made it may close first.
 */
export function keepDraftEdits(deps: {
  localAnswers: LocalAnswersStore;
  registry: SliceRegistry;
  clock: Clock;
}) {
  const { localAnswers, registry, clock } = deps;
  const slice = registry.register('local-answers');
  const queue = createWriteQueue('local-answers', clock);
  const typingExpiry = createKeyedTtlPolicy({ name: 'draft-edits-typing', ttlMs: TYPING_MS, clock });
  const resets = createStaleGuard();
  let account: AccountEdits | null = null;
  let typing: Handle | null = null;

  const readEdits = () => {
    const drafts = new Map<string, EditedDraft>();
    for (const kind of kinds)
      for (const { key: place, value } of localAnswers.listOf(kind)) {
        const key = answerKeyOf(place.agentId, place.entryId);
        const isSaving = typeof value === 'object' && 'state' in value && value.state === 'saving';
        const kept = isSaving ? { ...value, state: 'typing' } : value;
        drafts.set(key, { ...place, edits: { ...drafts.get(key)?.edits, [kind]: kept } });
      }
    return drafts;
  };
  const write = async ({ slot, known, unwritten }: AccountEdits) => {
    const writes = [...unwritten].map(async (key) => {
      unwritten.delete(key);
      const edited = known.get(key);
      try {
        await (edited ? slice.writeSub(slot, key, edited) : slice.removeSub(slot, key));
      } catch (error) {
        unwritten.add(key);
        throw error;
      }
    });
    // No write may still be under way when the next ones begin.
    await Promise.allSettled(writes);
    await Promise.all(writes);
  };
  const openAccount = (slot: string): AccountEdits => {
    const own: AccountEdits = { slot, known: new Map(), unwritten: new Set(), write: () => write(own) };
    return own;
  };
  const commitTyping = () => {
    typing?.dispose();
    typing = null;
    if (account && account.unwritten.size > 0) queue.postUntilDone(account.write);
  };
  const noteUnwritten = ({ unwritten }: AccountEdits, key: string) => {
    unwritten.add(key);
    typing ??= typingExpiry.arm('typing', commitTyping);
  };
  const noteChange = () => {
    if (account === null) return;
    const { slot, known: before } = account;
    const known = readEdits();
    account.known = known;
    for (const key of new Set([...before.keys(), ...known.keys()])) {
      const edited = known.get(key) ?? null;
      if (structuralEquals(before.get(key) ?? null, edited)) continue;
      noteUnwritten(account, key);
      windows.tell({ accountSlot: slot, key, edited });
    }
  };
  const show = ({ known }: AccountEdits, key: string, edited: EditedDraft | null) => {
    const place = edited ?? known.get(key);
    if (!place) return;
    if (edited) known.set(key, edited);
    else known.delete(key);
    localAnswers.recordAll(place, { ...noEdits, ...edited?.edits });
  };
  const windows = openWindowChannel('draft-edits', news, ({ accountSlot, key, edited }) => {
    if (accountSlot !== account?.slot) return;
    noteUnwritten(account, key);
    show(account, key, edited);
  });
  const stopFollowing = localAnswers.subscribe(noteChange);

  /** The edits of each account's last visit. */
  const visits = new Map<string, AccountEdits>();
  /**
   * Takes over what couldn't be stored when its account left. Written later by itself, it would replace newer words.
   */
  const takeOver = (own: AccountEdits, { known, unwritten }: AccountEdits) => {
    for (const key of unwritten) {
      if (own.known.has(key) || own.unwritten.has(key)) continue;
      own.unwritten.add(key);
      const edited = known.get(key);
      if (edited && own === account) show(own, key, edited);
      else if (edited) own.known.set(key, edited);
    }
    unwritten.clear();
    if (own.unwritten.size > 0) queue.postUntilDone(own.write);
  };

  const readOne = async (slot: string, key: string): Promise<EditedDraft | null> => {
    const read = await slice.readSub(slot, key);
    if (read.kind !== 'envelope' || read.envelope.schemaVersion !== schemaVersion) return null;
    const checked = editedDraft.check(read.envelope.value, []);
    read.receipt.classify(checked.ok ? 'ok' : 'corrupt');
    return checked.ok ? checked.value : null;
  };

  return {
    async storeLastWrites() {
      commitTyping();
      await queue.settled();
    },
    /** Drops the edits of settled entries, which themselves say what was sent. */
    forgetSettled({ agentId, sessionId }: ThreadId, entries: readonly TranscriptEntry[]) {
      for (const place of [...(account?.known.values() ?? [])]) {
        if (place.agentId !== agentId) continue;
        const entry = entries.find((one) => answerKeyOf(chatKeyOf(sessionId, one), one.id) === place.entryId);
        if (entry?.kind === 'send-message' && draftModeOf(entry) === 'settled')
          localAnswers.recordAll(place, noEdits);
      }
    },
    async restore(accountSlot: string | null) {
      if (accountSlot === null) return;
      const own = openAccount(accountSlot);
      const earlier = visits.get(accountSlot);
      visits.set(accountSlot, own);
      account = own;
      const wasReset = resets.watch();
      const restoreOne = async (key: string) => {
        const stored = await readOne(accountSlot, key);
        // What was edited meanwhile.
        const isNewer = own.known.has(key) || own.unwritten.has(key);
        if (stored && !wasReset() && !isNewer) show(own, key, stored);
      };
      try {
        await queue.settled();
        if (earlier) takeOver(own, earlier);
        await Promise.all((await slice.listSubKeys(accountSlot)).map(restoreOne));
      } catch (error) {
        captureError(error, { area: 'local-answers', level: 'warning' });
      }
    },
    reset() {
      commitTyping();
      resets.invalidate();
      account = null;
    },
    dispose() {
      commitTyping();
      stopFollowing();
      windows.dispose();
    },
  };
}
