import type { Client } from '../../../client/client.ts';
import {
  type CanvasSelection,
  appendSelectionsToRichText,
  type PromptContent,
  promptTextOf,
} from '../../../client/rich-text/promptDocument.ts';
import { parseRichTextDoc } from '../../../client/rich-text/richTextDoc.ts';
import {
  type ComposerDraft,
  contentOf,
  hasContent,
  noContent,
  type ReplyTarget,
} from '../../../client/send/drafts/composerDraft.ts';
import { composerPlaceOf, slotKeyOf } from '../../../client/send/drafts/slotKeys.ts';
import { shellCovers } from '../../../platform/overlays/shellCovers.ts';
import { appendToPrompt } from '../appendToPrompt.ts';
import { type ComposerClient, composerRegistryOf } from '../composerRegistry.ts';
import { appendDictation } from '../voice/appendDictation.ts';
import type { Dictation } from '../../../client/speech/recording/dictationTypes.ts';

// How other views put something into a composer. They write its draft, and a composer on screen follows that.

export const draftOf = ({ drafts }: ComposerClient, slotKey: string): ComposerDraft =>
  drafts.snapshotsFor(slotKey).get().draft ?? noContent;

/** Whether the draft can be written over without losing anything of the user's. */
export const isVacant = (draft: ComposerDraft): boolean =>
  !hasContent(draft) && draft.replyToId === undefined;

/** Others must not see the user typing because something else has written the draft. */
export function withPresencePaused({ composingPresence }: ComposerClient, write: () => void): void {
  composingPresence.pause();
  try {
    write();
  } finally {
    composingPresence.resume();
  }
}

export interface ComposerFill extends PromptContent {
  agentId: string;
  fillsEmptyComposerOnly?: boolean;
  onSent?(): void;
}

export function fillComposer(client: ComposerClient, fill: ComposerFill): void {
  const { agentId, prompt, richText, fillsEmptyComposerOnly = false, onSent } = fill;
  const registry = composerRegistryOf(client);
  const draft = draftOf(client, agentId);
  const isSameFill =
    !registry.fields.has(agentId) && draft.prompt === prompt && isVacant({ ...draft, prompt: '' });
  if (fillsEmptyComposerOnly && !isVacant(draft) && !isSameFill) return client.drafts.commitTyping();

  withPresencePaused(client, () => client.drafts.setDraft(agentId, { prompt, richText, attachments: [] }));
  if (onSent) registry.onSent.set(agentId, onSent);
  else registry.onSent.delete(agentId);
}

/** Offers a prompt. What the user has begun stays, with its files and its reply, and the prompt follows it. */
export function seedComposer(
  client: ComposerClient,
  agentId: string,
  prompt: string,
  onSent?: () => void,
): void {
  const draft = draftOf(client, agentId);
  if (isVacant(draft)) return fillComposer(client, { agentId, prompt, ...(onSent && { onSent }) });
  if (draft.prompt === prompt || draft.prompt.endsWith(`\n${prompt}`)) return;
  const content = appendToPrompt(draft, draft.prompt === '' ? prompt : `\n\n${prompt}`);
  withPresencePaused(client, () =>
    client.drafts.setDraftContent(agentId, { ...content, attachments: draft.attachments }),
  );
  if (onSent) composerRegistryOf(client).onSent.set(agentId, onSent);
}

/** Like `seedComposer`, but the words are a stranger's: somebody who types on must not send them. */
export const seedComposerFromOutside: typeof seedComposer = (client, agentId, ...prompt) => {
  client.drafts.noteFilledFromOutside(agentId);
  seedComposer(client, agentId, ...prompt);
};

/** Null ends the reply. What has been written stays. */
export function setReplyTarget(client: ComposerClient, slotKey: string, target: ReplyTarget | null): void {
  client.drafts.setDraft(slotKey, { ...contentOf(draftOf(client, slotKey)), ...target });
  composerRegistryOf(client).fields.get(slotKey)?.focus();
}

export function focusComposer(client: ComposerClient, slotKey: string): void {
  const focus = () => composerRegistryOf(client).fields.get(slotKey)?.focus();
  // The view that the user comes from may not have closed yet, and then has the last word on the focus.
  if (shellCovers.isHidden('chat'))
    void shellCovers.whenInteractive('chat').then(() => requestAnimationFrame(focus));
  else focus();
}

/** The composer of the open conversation, be that a Bot's main chat or one of its threads. */
export function focusOpenComposer(client: ComposerClient & Pick<Client, 'selection'>): void {
  const agentId = client.selection.readCurrentAgentId();
  if (agentId === null) return;
  focusComposer(client, slotKeyOf(composerPlaceOf(agentId, client.selection.readCurrentSessionId())));
}

/** Inserts a quote at the caret of the composer on screen. False without one. */
export const quoteInComposer = (client: ComposerClient, slotKey: string, quote: string): boolean =>
  composerRegistryOf(client).fields.get(slotKey)?.insertQuote(quote) ?? false;

/** Comments on a canvas, for its Bot. */
export function addCanvasSelections(
  client: ComposerClient,
  slotKey: string,
  selections: readonly CanvasSelection[],
): void {
  const draft = draftOf(client, slotKey);
  const richText = appendSelectionsToRichText(draft.richText, draft.prompt, selections);
  if (richText === undefined || richText === draft.richText) return;
  client.drafts.setDraftContent(slotKey, {
    ...draft,
    prompt: promptTextOf(parseRichTextDoc(richText)),
    richText,
  });
}

/** The text lands where the take began, also when the user has gone to another chat since. */
export function deliverDictatedText(
  client: ComposerClient,
  dictation: Pick<Dictation, 'snapshots' | 'markDelivered'>,
  { text, fallbackSlotKey }: { text: string; fallbackSlotKey: string | null },
): void {
  const { take } = dictation.snapshots.get();
  const slotKey = take?.sourceSlotKey ?? fallbackSlotKey;
  if (take?.status === 'cancelled' || take?.status === 'delivered' || slotKey === null) return;
  const draft = draftOf(client, slotKey);
  client.drafts.setDraftContent(slotKey, { ...appendDictation(draft, text), attachments: draft.attachments });
  if (take?.status === 'settling') dictation.markDelivered(take.takeId);
}
