import { MAX_BOT_NAME_LENGTH } from '../../../foundation/model/bots/nameLimits.ts';
import type { Client } from '../../client/client.ts';
import { hasContent } from '../../client/send/drafts/composerDraft.ts';
import { NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { isUnaddedTeamBot } from './candidates.ts';
import { deliverFirstMessage, type FirstMessage, firstMessageOf, willBeSent } from './firstMessage.ts';
import { text } from './messages.ts';
import { newBotHarness } from './newBotHarness.ts';
import type { BotRecipient } from './recipients.ts';
import { enterNewChat, failCreation, lookOf } from './staging.ts';

const SENTENCE_FROM_WORDS = 6;

export const normalizeBotName = (typed: string): string =>
  typed.trim().replace(/\s+/g, ' ').slice(0, MAX_BOT_NAME_LENGTH).toWellFormed().trim() ||
  texts.get().say(text.unnamedBot);

/** People also type their request where the name goes. */
const readsAsMessage = (typed: string): boolean =>
  /[?؟？]$/.test(typed.trim()) || typed.trim().split(/\s+/).length >= SENTENCE_FROM_WORDS;

/** Opens the chat with one Bot, which may have to be made first. Null when there is no such chat in the end. */
export async function launchSingleRecipient(
  client: Client,
  recipient: BotRecipient,
  first: FirstMessage,
): Promise<string | null> {
  if (recipient.kind === 'new') return launchByName(client, recipient.name, first);
  const { id } = recipient;
  const agent = client.roster.agentNow(id);
  if (!agent) return null;
  if (isUnaddedTeamBot(agent)) {
    client.launcher.noteTeamBotAdded(id);
    reportOutcome('add-team-bot', client.roster.setAgentHiddenFromSidebar(id, false));
  }
  client.selection.select(id);
  client.launcher.close();
  // The journal waits for a chat that can't be opened yet, so the message needn't.
  await deliverFirstMessage(client, id, first);
  return id;
}

async function launchByName(client: Client, typed: string, given: FirstMessage): Promise<string | null> {
  const isNameTheMessage = !hasContent(given.draft) && readsAsMessage(typed);
  if (isNameTheMessage) client.drafts.setDraft(NEW_CHAT_SLOT_KEY, { prompt: typed.trim(), attachments: [] });
  const first = isNameTheMessage ? firstMessageOf(client, 'send') : given;

  const name = normalizeBotName(typed);
  const expectsContent = willBeSent(first);
  const creation = client.launcher.beginCreation({ kind: 'single-recipient', name, expectsContent });
  const look = lookOf(creation);
  creation.stage({ name, look });
  try {
    const harness = await newBotHarness(client);
    if (creation.isWithdrawn()) return null;
    const { agent } = await client.roster.createAgent({
      ...harness,
      ...look,
      name,
      description: '',
      clientNonce: creation.clientNonce,
      isKickstartRequested: !expectsContent,
    });
    return (await enterNewChat(client, creation, { agentId: agent.id, first, greets: true }))
      ? agent.id
      : null;
  } catch (error) {
    failCreation(client, creation, { name, error, operation: 'single_recipient' });
    return null;
  }
}
