import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { flushSync } from 'react-dom';
import type { Client } from '../../client/client.ts';
import type { BotLook, CreationHandle } from '../../client/launcher/creation.ts';
import type { StagedBot } from '../../client/launcher/useLauncher.ts';
import { reasonOf } from '../../client/roster/writeFailures.ts';
import { creationSlotKey, NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { captureError } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { composerRegistryOf } from '../composer/composerRegistry.ts';
import { changeAttachments, noteIntake } from '../composer/intake/addFiles.ts';
import { draftOf } from '../composer/intake/fillComposer.ts';
import { appendToDraft, deliverFirstMessage, type FirstMessage, willBeSent } from './firstMessage.ts';
import { text } from './messages.ts';

/** Follows from the nonce, so that a second attempt shows the same face. */
export const lookOf = ({ clientNonce }: CreationHandle): BotLook => ({
  avatarShape: avatarShapeOf({ id: clientNonce }),
  avatarColor: avatarColorOf({ id: clientNonce.slice(0, 8) }),
});

export const moveStagedDraft = (
  client: Client,
  { clientNonce }: { clientNonce: string },
  slotKey: string,
  show: () => void,
): void => moveDraft(client, creationSlotKey(clientNonce), slotKey, show);

/**
 * What the user has typed while waiting goes to another composer, which `show` brings on screen. It stands there at
 * once: a key that came in between would be written where nobody looks any more.
 */
export function moveDraft(client: Client, stagedSlotKey: string, slotKey: string, show: () => void): void {
  flushSync(() => {
    appendToDraft(client, slotKey, draftOf(client, stagedSlotKey));
    client.drafts.clearDraft(stagedSlotKey);
    show();
  });
  client.dictation.moveTake(stagedSlotKey, slotKey);
  // Files that are still being taken in will follow.
  const account = client.accountScope();
  const intake = composerRegistryOf(client).intakes.get(stagedSlotKey);
  const follow = (haveCome: boolean) => {
    if (account.aborted) return false;
    const { attachments } = draftOf(client, stagedSlotKey);
    appendToDraft(client, slotKey, { prompt: '', attachments });
    changeAttachments(client, stagedSlotKey, () => []);
    return haveCome;
  };
  if (intake) noteIntake(client, slotKey, intake.then(follow));
}

const composing = createDelayPolicy({ name: 'composed-word', delayMs: 50 });
/** The first message waits for this too, and a user who leaves a word half written may have gone away. */
const MOST_LOOKS = 100;

/** Waits until an input method has finished its word, since another composer is about to replace this one. */
export async function untilWordComposed(
  client: Client,
  slotKey: string,
  mostLooks = Infinity,
): Promise<void> {
  const { fields } = composerRegistryOf(client);
  for (let looks = 0; looks < mostLooks && fields.get(slotKey)?.isComposing(); looks++)
    await new Promise<void>((resolve) => composing.arm(resolve));
}

/** The chat is there: opens it, and gets its conversation going. False when nobody wants it any more. */
export async function enterNewChat(
  client: Client,
  creation: CreationHandle,
  { agentId, first, greets }: { agentId: string; first: FirstMessage; greets: boolean },
): Promise<boolean> {
  await untilWordComposed(client, creationSlotKey(creation.clientNonce), MOST_LOOKS);
  if (!creation.isCurrentAccount() || creation.isWithdrawn()) return false;
  creation.setAgentId(agentId);
  moveStagedDraft(client, creation, agentId, () => {
    if (!creation.isAbandoned()) client.selection.select(agentId);
  });
  if (willBeSent(first) || !greets) creation.noteSendingFirstMessage();
  await deliverFirstMessage(client, agentId, first);
  creation.finish();
  await client.launcher.kickstartAwaitingFirstMessage(agentId);
  return true;
}

/** The stage tells of the failure. A user who has left it is told in an alert. */
export function failCreation(
  client: Client,
  creation: CreationHandle,
  { name, error, operation }: { name: string; error: unknown; operation: string },
): void {
  if (!creation.isCurrentAccount() || creation.isWithdrawn()) return;
  captureError(error, { area: 'agent_launch', level: 'warning', tags: { operation } });
  const { description } = reasonOf(error);
  creation.fail(error, description);
  if (!creation.isAbandoned()) return;

  moveStagedDraft(client, creation, NEW_CHAT_SLOT_KEY, creation.finish);
  const { say, locale } = texts.get();
  const isKept = client.drafts.hasUnsentDraft(NEW_CHAT_SLOT_KEY);
  void client.alert.alertWhenFree({
    kind: 'notice',
    title: say(text.notCreated, { name }),
    description:
      joinPhrasePieces(locale, [description, isKept && say(text.messageKept)]) || say(text.wentWrong),
    confirmLabel: say(text.close),
  });
}

/** `edit` leads back to the recipients, and a second attempt finds the Bot if the first has made it after all. */
export function endStaging(client: Client, staged: StagedBot, way: 'edit' | 'cancel'): void {
  const { launcher, roster } = client;
  const { originAgentId } = staged;
  const returns = way === 'cancel' && originAgentId !== null && roster.agentNow(originAgentId);
  moveStagedDraft(client, staged, returns ? originAgentId : NEW_CHAT_SLOT_KEY, () => {
    launcher.acknowledgeOutcome();
    if (way === 'edit') return;
    launcher.releaseRetryIdentity();
    launcher.close();
  });
}
