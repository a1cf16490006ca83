import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { Client } from '../../client/client.ts';
import { type ComposerDraft, hasContent, joinDrafts } from '../../client/send/drafts/composerDraft.ts';
import { NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { sendPromptWithEffects } from '../../client/send/sendPrompt.ts';
import { mainSessionId } from '../../client/transcript/viewedSession.ts';
import { failureCodes } from '../../client/transport/failureCodes.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { composerRegistryOf, showComposerNotice } from '../composer/composerRegistry.ts';
import { changeAttachments, noteIntake } from '../composer/intake/addFiles.ts';
import { draftOf, withPresencePaused } from '../composer/intake/fillComposer.ts';
import { handBackPrompt } from '../composer/intake/recoveries.ts';
import { measureSend } from '../composer/measureSend.ts';
import { sendFailureTextOf } from '../composer/sendFailures.ts';
import { trimPrompt } from '../composer/trimPrompt.ts';

// A first message stays the new chat's draft, which is stored, until it is safe in another place: the send journal,
// or the composer of its chat. So no failure, crash or change of account in between can lose it.

/** `open` only takes the draft along into the chat. */
export type LaunchIntent = 'send' | 'open';

export interface FirstMessage {
  draft: ComposerDraft;
  intent: LaunchIntent;
  accountSlot: string | null;
}

export const firstMessageOf = (client: Client, intent: LaunchIntent): FirstMessage => ({
  draft: draftOf(client, NEW_CHAT_SLOT_KEY),
  intent,
  accountSlot: client.accountSlot.get(),
});

export const willBeSent = ({ draft, intent }: FirstMessage): boolean =>
  intent === 'send' && hasContent(draft);

/** Adds `more` after what the composer already holds. */
export function appendToDraft(client: Client, slotKey: string, more: ComposerDraft): void {
  if (!hasContent(more)) return;
  const there = draftOf(client, slotKey);
  withPresencePaused(client, () =>
    client.drafts.setDraft(slotKey, hasContent(there) ? joinDrafts(there, more) : more),
  );
}

/**
 * A large file or a dictation may have landed in the draft while the Bot was being made. That goes to the chat's
 * composer; left here, it would keep the message in the new chat, to be sent a second time.
 */
function moveLateArrivals(client: Client, agentId: string, launched: ComposerDraft): void {
  const { prompt, attachments } = draftOf(client, NEW_CHAT_SLOT_KEY);
  const late = {
    prompt: (prompt.startsWith(launched.prompt) ? prompt.slice(launched.prompt.length) : prompt).trim(),
    attachments: attachments.filter(({ path }) => !launched.attachments.some((own) => own.path === path)),
  };
  if (!hasContent(late)) return;
  appendToDraft(client, agentId, late);
  withPresencePaused(client, () => client.drafts.setDraft(NEW_CHAT_SLOT_KEY, launched));
}

/** Files that are still being taken in follow later. By then, the new chat may be open for somebody else. */
async function moveFilesToCome(client: Client, agentId: string): Promise<boolean> {
  const { intakes, arriving } = composerRegistryOf(client);
  const toCome = [...(arriving.get(NEW_CHAT_SLOT_KEY) ?? [])];
  const openings = () => client.launcher.snapshots.get().opening.count;
  const opening = openings();
  const account = client.accountScope();
  const haveCome = (await intakes.get(NEW_CHAT_SLOT_KEY)) ?? true;
  if (account.aborted) return false;
  const { attachments } = draftOf(client, NEW_CHAT_SLOT_KEY);
  const late = attachments.filter(
    ({ name, size }) =>
      openings() === opening || toCome.some((file) => file.name === name && file.sizeBytes === size),
  );
  if (late.length === 0) return haveCome;
  appendToDraft(client, agentId, { prompt: '', attachments: late });
  changeAttachments(client, NEW_CHAT_SLOT_KEY, (all) => all.filter((file) => !late.includes(file)));
  return haveCome;
}

/** Resolves once the message is safe. One that doesn't go out lands in its chat's composer, with the reason above it. */
export const deliverFirstMessage = (client: Client, agentId: string, first: FirstMessage): Promise<void> =>
  new Promise((onSafe) =>
    reportOutcome('first-message', deliver(client, agentId, first, onSafe).finally(onSafe)),
  );

async function deliver(
  client: Client,
  agentId: string,
  first: FirstMessage,
  onSafe: () => void,
): Promise<void> {
  const { draft, accountSlot } = first;
  if (accountSlot === null) return;
  moveLateArrivals(client, agentId, draft);
  client.dictation.moveTake(NEW_CHAT_SLOT_KEY, agentId);
  if (composerRegistryOf(client).intakes.has(NEW_CHAT_SLOT_KEY)) {
    const following = moveFilesToCome(client, agentId);
    reportOutcome('first-message', following);
    noteIntake(client, agentId, following);
  }
  if (!hasContent(draft)) return;
  const held = client.drafts.identifyDraft({ agentId: NEW_CHAT_SLOT_KEY, draft });
  client.drafts.commitTyping();
  const release = () => held && client.drafts.clearDraftIfCurrent(held);
  const moveToComposer = () => {
    handBackPrompt(client, agentId, draft);
    release();
  };
  if (first.intent === 'open') return moveToComposer();

  const account = client.accountScope();
  const { trace, onJournaled } = measureSend(client);
  try {
    await sendPromptWithEffects(client, {
      ...draft,
      ...trimPrompt(draft),
      agentId,
      sessionId: mainSessionId(client, agentId),
      expectedAccountSlot: accountSlot,
      ...(held && {
        writtenIn: { slotKey: NEW_CHAT_SLOT_KEY, draftId: held.draftId, contentId: held.contentId },
      }),
      trace,
      onJournaled(receipt) {
        onJournaled(receipt);
        release();
        onSafe();
      },
    });
  } catch (error) {
    if (account.aborted) return;
    if (!(error instanceof ClientError)) captureError(error, { area: 'send-prompt' });
    const code = error instanceof ClientError ? error.failure.code : '';
    if (code === failureCodes.superseded || code === failureCodes.emptyInput) return;
    moveToComposer();
    const why = sendFailureTextOf(code, 'send');
    const facts = {
      name: client.roster.agentNow(agentId)?.name ?? '',
      files: draft.attachments.map(({ name }) => name).join(', '),
      reason: error instanceof Error ? error.message : '',
    };
    if (why) showComposerNotice(client, agentId, texts.get().say(why, facts));
  }
}
