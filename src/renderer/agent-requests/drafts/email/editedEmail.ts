import type { DraftOfType } from '../../../../foundation/model/bots/outboundDraft.ts';
import type { DraftEmailEdits } from '../../../client/answers/answerKinds.ts';
import type { PostedDraftOf } from '../../../client/entries/draftEntry.ts';
import type { DraftSend } from '../restoreDraftEdits.ts';

export const SIGNATURE_REMOVE_GATE = 'orvo_bot_gmail_signature_remove';

const ADDRESS = String.raw`[^\s@<>,;"]+@[^\s@<>,;"]+`;
const RECIPIENT = new RegExp(`^(?:${ADDRESS}|(?:"[^"]*" ?|[^@<>,;"]*)<${ADDRESS}>)$`);
const HIDDEN = /[\p{C}\p{Zl}\p{Zp}\p{Default_Ignorable_Code_Point}]/u;

/** A comma within quotes belongs to a name. */
const recipientsOf = (line: string): string[] =>
  (line.match(/(?:"[^"]*"|[^,;\n])+/g) ?? []).map((recipient) => recipient.trim()).filter(Boolean);

/** Without the name, which the Bot can choose. */
export const addressOf = (recipient: string): string =>
  /[^\s<@]+@[^\s@>]+(?=>?$)/.exec(recipient)?.[0] ?? recipient;

/** The address as mail servers know it, where letters of its domain could pass for others. */
function serverAddressOf(recipient: string): string[] {
  const [, mailbox, domain = ''] = /([^\s<@]+)@([^\s@>]+)>?$/.exec(recipient) ?? [];
  const host = /\P{ASCII}/u.test(domain) && URL.parse(`http://${domain}`)?.hostname;
  return host ? [`${mailbox}@${host}`] : [];
}

export interface EditedEmail {
  /** Texts of the fields as they are shown. */
  fields: Record<'from' | 'to' | 'cc' | 'subject' | 'body', string>;
  draft: Required<DraftOfType<'email-draft'>>;
  signatureHtml: string | undefined;
  wrongRecipients: Record<'to' | 'cc', string[]>;
  /** Only addresses that look different in the fields. */
  serverAddresses: Record<'to' | 'cc', string[]>;
  send: DraftSend | null;
}

/** The Bot's draft with the user's edits. Recipients are read from the fields, so that what is shown is what is sent. */
export function editedEmail(
  { draft: posted, route }: PostedDraftOf<'email-draft'>,
  { removedSignatureHtml, ...edits }: DraftEmailEdits,
  { signatureRemovable }: { signatureRemovable: boolean },
): EditedEmail {
  const { from, subject, body } = posted;
  const fields = { from, to: posted.to.join(', '), cc: posted.cc?.join(', ') ?? '', subject, body, ...edits };
  const draft = {
    ...fields,
    to: recipientsOf(fields.to),
    cc: recipientsOf(fields.cc),
    subject: fields.subject.replace(/[\r\n]+/g, ' '),
  };
  const wrongOf = (recipients: string[]) =>
    recipients.filter((recipient) => !RECIPIENT.test(recipient) || HIDDEN.test(recipient));
  const wrongRecipients = { to: wrongOf(draft.to), cc: wrongOf(draft.cc) };
  const serverAddresses = { to: draft.to.flatMap(serverAddressOf), cc: draft.cc.flatMap(serverAddressOf) };
  const isSendable = draft.to.length > 0 && wrongRecipients.to.length + wrongRecipients.cc.length === 0;

  const isRemoved = signatureRemovable && removedSignatureHtml === route.signatureHtml;
  const signatureHtml = isRemoved ? undefined : route.signatureHtml;
  // An empty text says that the signature was removed.
  const shown = route.signatureHtml ? { shownSignatureHtml: signatureHtml ?? '' } : {};
  return {
    fields,
    draft,
    signatureHtml,
    wrongRecipients,
    serverAddresses,
    send: isSendable ? { draft: { type: 'email-draft', draft }, ...shown } : null,
  };
}
