import { anyValue, nonEmptyText, text } from '../../validate/namedValidators.ts';
import { type Checked, rpcArray, rpcLiteral, rpcObject, rpcOptional } from '../../validate/rpcValidator.ts';
import { rpcVariants } from '../../validate/rpcVariants.ts';

const optionalText = rpcOptional(text);

/** What a Bot has written for the user, as the user sends it off. */
export const outboundDraft = rpcVariants('type', {
  'email-draft': {
    draft: rpcObject({
      from: text,
      to: rpcArray(text),
      cc: rpcOptional(rpcArray(text)),
      subject: text,
      body: text,
    }),
  },
  'slack-draft': {
    draft: rpcObject({ workspace: optionalText, target: text, thread: optionalText, body: text }),
  },
  'meeting-chat-draft': {
    draft: rpcObject({
      meetingId: text,
      meetingTitle: optionalText,
      body: text,
      privateTo: rpcOptional(anyValue),
      recipientName: optionalText,
    }),
    markInternal: rpcOptional(rpcLiteral(true)),
  },
  'imessage-draft': {
    draft: rpcObject({ to: optionalText, chatId: optionalText, recipientName: optionalText, body: text }),
    /** The Mac that sends it, and the approval recorded there for exactly this text. */
    machineId: nonEmptyText,
    approvalId: nonEmptyText,
  },
});

export type OutboundDraft = Checked<typeof outboundDraft>;
