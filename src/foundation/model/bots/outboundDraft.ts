import { anyValue, nonEmptyText, text } from '../../validate/namedValidators.ts';
import { type Checked, rpcArray, rpcLiteral, rpcObject, rpcOptional } from '../../validate/rpcValidator.ts';
import { rpcVariants } from '../../validate/rpcVariants.ts';

const optionalText = rpcOptional(text);

export const emailDraft = rpcObject({
  from: text,
  to: rpcArray(text),
  cc: rpcOptional(rpcArray(text)),
  subject: text,
  body: text,
});
export const slackDraft = rpcObject({
  workspace: optionalText,
  target: text,
  thread: optionalText,
  body: text,
});
export const meetingChatDraft = rpcObject({
  meetingId: text,
  meetingTitle: optionalText,
  body: text,
  privateTo: rpcOptional(anyValue),
  recipientName: optionalText,
});
export const iMessageDraft = rpcObject({
  to: optionalText,
  chatId: optionalText,
  recipientName: optionalText,
  body: text,
});

/** What a Bot has written for the user, as the user sends it off. */
export const outboundDraft = rpcVariants('type', {
  'email-draft': { draft: emailDraft },
  'slack-draft': { draft: slackDraft },
  'meeting-chat-draft': { draft: meetingChatDraft, markInternal: rpcOptional(rpcLiteral(true)) },
  'imessage-draft': {
    draft: iMessageDraft,
    /** The Mac that sends it, and the approval recorded there for exactly this text. */
    machineId: nonEmptyText,
    approvalId: nonEmptyText,
  },
});

export type OutboundDraft = Checked<typeof outboundDraft>;
export type DraftOfType<Type extends OutboundDraft['type']> = Extract<OutboundDraft, { type: Type }>['draft'];
