import { useState } from 'react';
import type { AccessRequest } from '../../../card-formats/credentialRequest.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { BrowserApproval } from '../../../contracts/host/onePassword.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { AnswerNote, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { useAction } from '../../client/actions/useAction.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { LoginLine } from '../../connectors/native/LoginLine.tsx';
import { DenyButton } from './DenyButton.tsx';
import { text } from './messages.ts';
import type { useCredentialDecision } from './useCredentialDecision.ts';

/** By the error that 1Password's page returns. */
const PROBLEMS: Readonly<Record<string, MessageId>> = {
  not_enabled: text.notTurnedOn,
  account_mismatch: text.otherAccount,
  request_ended: text.ended,
};

function problemOf({ status, error = '' }: BrowserApproval): MessageId | null {
  if (status === 'unopened') return text.notOpened;
  return status === 'error' ? (PROBLEMS[error] ?? text.notFinished) : null;
}

interface OnePasswordRequestCardProps {
  entry: SendMessageEntry;
  request: AccessRequest;
  answer: ReturnType<typeof useCredentialDecision>;
}

/** 1Password asks the user which logins to share: in its app, or in the browser where there is none. */
export function OnePasswordRequestCard({ entry, request, answer }: OnePasswordRequestCardProps) {
  const say = useTranslate();
  const { credentials, desktop } = useClient();
  const { agentId } = useTranscriptInteractions();
  const { accessRequestId, appLink, labels, purpose } = request;
  const [problem, setProblem] = useState<MessageId | null>(null);
  const [isWaiting, setIsWaiting] = useState(false);

  const review = useAction(async () => {
    const followed = { accessRequestId, agentId, entryId: entry.id };
    setProblem(null);
    credentials.followOnePasswordDecision(followed);
    if (await credentials.isOnePasswordAppInstalled()) {
      const hasOpened = await desktop.openExternal({ url: appLink }).then(
        () => true,
        () => false,
      );
      setIsWaiting(hasOpened);
      return setProblem(hasOpened ? null : text.notOpened);
    }
    const result = await credentials.approveOnePasswordInBrowser({ accessRequestId, appLink });
    setProblem(problemOf(result));
    // The backend hears of the decision from 1Password, and is told to look.
    if (result.status === 'authorized' || result.status === 'denied')
      credentials.nudgeOnePasswordDecision(followed);
  });
  const isReviewing = review.isPending || isWaiting;
  const note = problem ?? (review.failure === null ? null : text.notFinished);
  const actions = (
    <>
      <Button
        variant="primary"
        disabled={!answer.canAnswer}
        isPending={review.isPending}
        pendingLabel={say(text.waiting)}
        onClick={() => review.dispatch()}
      >
        {say(text.review)}
      </Button>
      <DenyButton answer={answer} />
    </>
  );
  return (
    <RequestCard icon="key" title={say(text.accessRequest)} answer={answer} actions={actions}>
      {purpose && <RequestText>{purpose}</RequestText>}
      {labels.map((label, index) => (
        <LoginLine key={index} title={label} detail={null} />
      ))}
      {isReviewing && <RequestText>{say(text.chooseThere)}</RequestText>}
      {note && <AnswerNote>{say(note)}</AnswerNote>}
    </RequestCard>
  );
}
