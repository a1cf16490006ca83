import { AnswerNote } from '../../../chat/answers/RequestCard.tsx';
import { WholeText } from '../../../chat/answers/WholeText.tsx';
import type { DraftEmailEdits } from '../../../client/answers/answerKinds.ts';
import type { PostedDraftOf } from '../../../client/entries/draftEntry.ts';
import { KitSelect } from '../../../platform/app-kit/fields/KitSelect.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { DraftTextField, HiddenCharacters } from '../DraftTextField.tsx';
import { FieldGroup, FieldRow } from '../fields.tsx';
import { text as draftText } from '../messages.ts';
import type { EditedEmail } from './editedEmail.ts';
import { text } from './messages.ts';

interface EmailFieldsProps {
  posted: PostedDraftOf<'email-draft'>;
  email: EditedEmail;
  /** Absent while nothing can be changed. */
  onEdit?: (edits: DraftEmailEdits) => void;
}

export function EmailFields({
  posted: { draft, route, replyTo },
  email: {
    fields,
    wrongRecipients,
    serverAddresses,
    draft: { to },
  },
  onEdit,
}: EmailFieldsProps) {
  const say = useTranslate();
  const { sendingAddresses = [] } = route;
  const recipients = (name: 'to' | 'cc', label: string) => (
    <FieldRow label={label} isLabel>
      <DraftTextField
        value={fields[name]}
        aria-label={label}
        aria-invalid={wrongRecipients[name].length > 0}
        dir="ltr"
        isOneLine
        spellCheck={false}
        readOnly={!onEdit}
        onEdit={(line) => onEdit?.({ [name]: line })}
      />
      {wrongRecipients[name].length > 0 && (
        <AnswerNote>
          {say(text.notAnAddress)} <WholeText isInline>{wrongRecipients[name].join(', ')}</WholeText>
        </AnswerNote>
      )}
      {serverAddresses[name].length > 0 && <WholeText isInline>{serverAddresses[name].join(', ')}</WholeText>}
      {name === 'to' && to.length === 0 && <AnswerNote>{say(text.needsRecipient)}</AnswerNote>}
    </FieldRow>
  );
  return (
    <FieldGroup>
      <FieldRow label={say(text.from)}>
        {sendingAddresses.length < 2 ? (
          <WholeText isInline>{fields.from}</WholeText>
        ) : (
          <KitSelect
            choosesByTab
            ariaLabel={say(text.from)}
            variant="ghost"
            value={fields.from}
            disabled={!onEdit}
            options={[...new Set([draft.from, ...sendingAddresses])].map((value) => ({
              value,
              label: value,
            }))}
            onValueChange={(from) => from && onEdit?.({ from })}
          />
        )}
      </FieldRow>
      {recipients('to', say(draftText.to))}
      {Boolean(draft.cc?.length) && recipients('cc', say(text.cc))}
      <FieldRow label={say(text.subject)} isLabel>
        <DraftTextField
          data-find-field=""
          value={fields.subject}
          aria-label={say(text.subject)}
          isOneLine
          readOnly={!onEdit}
          onEdit={(subject) => onEdit?.({ subject })}
        />
        <HiddenCharacters of={fields.subject} />
      </FieldRow>
      {replyTo !== undefined && (
        <FieldRow label={say(text.replyTo)}>
          <WholeText form="prose" isInline>
            {replyTo}
          </WholeText>
        </FieldRow>
      )}
    </FieldGroup>
  );
}
