import { taskOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { AccountMembers } from '../account/accountModule.ts';
import type { ClientSession } from '../clientModule.ts';
import type { OffersMembers } from '../offers/offersModule.ts';
import type { PreferencesMembers } from '../preferences/preferencesModule.ts';
import type { RosterMembers } from '../roster/rosterModule.ts';
import type { SpeechMembers } from '../speech/speechModule.ts';
import type { TranscriptMembers } from '../transcript/transcriptModule.ts';
import type { ResendArgs, SendArgs } from './sendArgs.ts';
import type { SendJournal } from './sendJournal.ts';

export interface SendPromptArgs extends SendArgs {
  /** The text that a new conversation is named after; `prompt` when left out. */
  conversationNamePrompt?: string;
  /** The user reads something else, such as a card's stage, and finds the conversation afterwards as it was. */
  keepsPlace?: boolean;
}

type SendingClient = Pick<AccountMembers, 'localToolPermission'> &
  Pick<PreferencesMembers, 'egressTunnel'> &
  Pick<RosterMembers, 'roster'> &
  Pick<TranscriptMembers, 'transcriptFollow'> &
  Pick<OffersMembers, 'usageWarning'> &
  Pick<SpeechMembers, 'dictation'> &
  Pick<ClientSession, 'accountScope'> & { sendJournal: SendJournal };

/** Sends a prompt, with all that goes with a send. Only the journal can fail it. */
export async function sendPromptWithEffects(
  client: SendingClient,
  { keepsPlace = false, ...args }: SendPromptArgs,
): Promise<void> {
  const { agentId, prompt, conversationNamePrompt = prompt, sessionId = '', taskId } = args;
  const account = client.accountScope();
  claimTunnel(client);
  await client.sendJournal.sendPrompt({
    ...args,
    // After a crash, words that were dictated a moment ago would come back beside the prompt that has them.
    onLeaving: client.dictation.commitAtOnce,
    onJournaled(receipt) {
      if (!keepsPlace) client.transcriptFollow.request({ kind: 'send', nonce: receipt.nonce });
      args.onJournaled?.(receipt);
    },
  });
  // The prompt stays with its account, and its words must not name a Bot of the next one.
  if (account.aborted) return;
  if (!taskId && taskOfSession(sessionId) === null) nameConversation(client, agentId, conversationNamePrompt);
  clearApprovals(client);
  client.usageWarning.noteSend();
}

export interface WrittenElsewhere {
  agentId: string;
  prompt: string;
}

/** For a prompt that a window without a client has stored in the journal. */
export async function takeUpWithEffects(
  client: SendingClient,
  { agentId, prompt }: WrittenElsewhere,
): Promise<void> {
  const account = client.accountScope();
  claimTunnel(client);
  await client.sendJournal.takeUp();
  if (account.aborted) return;
  nameConversation(client, agentId, prompt);
  clearApprovals(client);
  client.usageWarning.noteSend();
}

export function resendWithEffects(client: SendingClient, args: ResendArgs): Promise<void> {
  client.transcriptFollow.request({ kind: 'send', nonce: args.nonce });
  claimTunnel(client);
  return client.sendJournal.resendFailed({
    ...args,
    onJournaled(receipt) {
      args.onJournaled?.(receipt);
      clearApprovals(client);
      client.usageWarning.noteSend();
    },
  });
}

const nameConversation = ({ roster }: SendingClient, id: string, prompt: string) =>
  reportOutcome('conversation-name', roster.seedConversationNameFromPrompt({ id, prompt }));

/** The box's traffic follows the user to the computer that they write from. */
const claimTunnel = ({ egressTunnel }: SendingClient) => reportOutcome('egress-tunnel', egressTunnel.claim());

/** What was approved belongs to the turn before. */
const clearApprovals = ({ localToolPermission }: SendingClient) =>
  reportOutcome('local-tool-permission', localToolPermission.clearApprovals());
