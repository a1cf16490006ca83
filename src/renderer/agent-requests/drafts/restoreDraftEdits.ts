import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { OutboundDraft } from '../../../foundation/model/bots/outboundDraft.ts';
import { answerKeyOf } from '../../client/answers/answerKinds.ts';
import type { LocalAnswersStore } from '../../client/answers/localAnswers.ts';
import { postedDraftOf } from '../../client/entries/draftEntry.ts';
import { editedEmail } from './email/editedEmail.ts';
import { meetingChatSendOf } from './meeting-chat/meetingChatSend.ts';
import { slackSendOf } from './slack/slackSend.ts';

/** What a send carries besides its destination. */
export interface DraftSend {
  draft: OutboundDraft;
  shownSignatureHtml?: string;
  macMail?: { machineId: string; approvalId: string };
}

/** What Send on the entry's card would carry. Null when it can't be sent, or only from that card. */
export function restoreDraftEdits(
  entry: SendMessageEntry,
  answers: Pick<LocalAnswersStore, 'get'>,
  {
    agentId,
    sessionId,
    signatureRemovable,
  }: { agentId: string; sessionId: string; signatureRemovable: boolean },
): DraftSend | null {
  const posted = postedDraftOf(entry);
  const key = { agentId, entryId: answerKeyOf(sessionId, entry.id) };
  const isAlwaysAllowed = answers.get('card-always-allow', key);
  const body = answers.get('draft-body', key);
  switch (posted?.type) {
    case 'email-draft':
      if (isAlwaysAllowed || posted.route.macMail || posted.route.attachments?.length) return null;
      return editedEmail(posted, answers.get('draft-email-edits', key) ?? {}, { signatureRemovable }).send;
    case 'slack-draft':
      return isAlwaysAllowed ? null : slackSendOf(posted, body);
    case 'meeting-chat-draft':
      return meetingChatSendOf(posted, { body, marksInternal: answers.get('draft-mark-internal', key) });
    default:
      return null;
  }
}
