import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { PostedDraftOf } from '../../../client/entries/draftEntry.ts';
import type { DraftSend } from '../restoreDraftEdits.ts';

export const MEETING_CHAT_MAX_LENGTH = 4096;

export function meetingChatSendOf(
  { draft, isMeetingInternal }: PostedDraftOf<'meeting-chat-draft'>,
  { body = draft.body, marksInternal }: { body?: string; marksInternal?: boolean },
): DraftSend | null {
  if (body.trim() === '' || body.length > MEETING_CHAT_MAX_LENGTH) return null;
  const { meetingId, meetingTitle, privateTo, recipientName } = draft;
  const isInternal = marksInternal && privateTo == null && !isMeetingInternal;
  const sent = { ...withoutAbsent({ meetingTitle, privateTo, recipientName }), meetingId, body };
  return { draft: { type: 'meeting-chat-draft', draft: sent, ...(isInternal && { markInternal: true }) } };
}
