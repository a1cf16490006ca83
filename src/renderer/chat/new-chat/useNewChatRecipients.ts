import { useMemo, useState } from 'react';
import { type Recipient, recipientKey, recipientName } from './recipients.ts';

export type NewChatRecipients = ReturnType<typeof useNewChatRecipients>;

const nobody: readonly Recipient[] = [];

export function useNewChatRecipients(startsAsGroup: boolean) {
  const [state, setState] = useState({ recipients: nobody, isGroupMode: startsAsGroup });
  const actions = useMemo(
    () => ({
      add: (recipient: Recipient) =>
        setState(({ recipients }) => {
          const isThere = recipients.some((other) => recipientKey(other) === recipientKey(recipient));
          const isNameless = recipient.kind === 'new' && recipientName(recipient).trim() === '';
          return {
            recipients: isThere || isNameless ? recipients : [...recipients, recipient],
            isGroupMode: true,
          };
        }),
      removeAt: (index: number) =>
        setState((before) => ({ ...before, recipients: before.recipients.toSpliced(index, 1) })),
      enterGroupMode: () => setState((before) => ({ ...before, isGroupMode: true })),
      stageGroup: (recipients: readonly Recipient[]) => setState({ recipients, isGroupMode: true }),
      clear: () => setState({ recipients: nobody, isGroupMode: false }),
    }),
    [],
  );
  return { ...state, ...actions };
}
