import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import {
  isAllowedStatus,
  isLastingAppGrant,
  type LocalToolPermissionAsk,
  localToolAskOf,
} from '../../client/entries/localToolAsk.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { AskTarget } from './AskTarget.tsx';
import { localToolActionSummary, settledStatusOf } from './actionSummary.ts';
import { LocalToolPermissionCard } from './LocalToolPermissionCard.tsx';
import { PhoneToolAskCard } from './PhoneToolAskCard.tsx';
import { SendIMessageApprovalCard } from './SentTextCard.tsx';
import { UseAppPermissionEntry } from './UseAppPermissionEntry.tsx';
import { useLocalToolAnswer } from './useLocalToolAnswer.ts';

const STATUS_AFTER = { 'allow-once': 'approved', always: 'always', deny: 'denied', never: 'never' } as const;

export function LocalToolPermissionEntry({ entry }: CardViewProps<SendMessageEntry>) {
  const ask = localToolAskOf(entry);
  if (!ask) return <UnknownMessageRow entry={entry} />;
  return (
    <RequestEntry entry={entry} isBare={ask.status !== 'pending' && !isLastingAppGrant(ask)}>
      {ask.action === 'run-phone-tool' ? (
        <PhoneToolAskCard ask={ask} />
      ) : (
        <ComputerAsk entry={entry} ask={ask} />
      )}
    </RequestEntry>
  );
}

function ComputerAsk({ entry, ask }: { entry: SendMessageEntry; ask: LocalToolPermissionAsk }) {
  const say = useTranslate();
  const answer = useLocalToolAnswer(entry, ask);
  const status = ask.status === 'pending' && answer.sent ? STATUS_AFTER[answer.sent] : ask.status;
  if (status === 'pending') return <LocalToolPermissionCard entryId={entry.id} ask={ask} answer={answer} />;
  const { action, target, recipientName } = ask;
  if (action === 'send-imessage' && isAllowedStatus(status))
    return (
      <SendIMessageApprovalCard
        entryId={entry.id}
        {...{ target, recipientName }}
        alwaysAllowed={status === 'always'}
      />
    );
  const { label, outcome } = settledStatusOf(status);
  if (isLastingAppGrant({ ...ask, status }))
    return <UseAppPermissionEntry entryId={entry.id} ask={ask} status={say(label)} />;
  const summary = localToolActionSummary(say, { action, target });
  return (
    <SettledLine outcome={outcome} label={say(label)} detail={summary ? <>{summary}</> : target}>
      {target && <AskTarget ask={ask} />}
    </SettledLine>
  );
}
