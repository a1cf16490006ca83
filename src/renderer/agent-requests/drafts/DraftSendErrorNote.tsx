import { useEffect, useState } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { AnswerNote } from '../../chat/answers/RequestCard.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import type { DraftSendFlight } from './draftSendFlight.ts';
import { text } from './messages.ts';

/** The service through which a draft goes out. */
export interface DraftConnector {
  name: string;
  /** Shown when nobody knows whether the draft went out. */
  interrupted: MessageId;
  /** Texts by the code of the entry's send error. */
  errors?: ReadonlyMap<string, MessageId>;
}

export function sendErrorTextOf(
  { draftSendError: error }: SendMessageEntry,
  { errors, interrupted }: DraftConnector,
): MessageId | undefined {
  const code = isUnknownRecord(error) ? error.code : error;
  if (typeof code !== 'string') return undefined;
  return code === 'interrupted' ? interrupted : errors?.get(code);
}

interface DraftSendErrorNoteProps {
  entry: SendMessageEntry;
  flight: Pick<DraftSendFlight, 'failure' | 'pendingAction'>;
  connector: DraftConnector;
}

export function DraftSendErrorNote({
  entry,
  flight: { failure, pendingAction },
  connector,
}: DraftSendErrorNoteProps) {
  const say = useTranslate();
  const { retryAtMs } = isUnknownRecord(entry.draftSendRetry) ? entry.draftSendRetry : {};
  if (entry.draftSendState === 'sending' && typeof retryAtMs === 'number')
    return <RetryCountdown connector={connector.name} retryAtMs={retryAtMs} />;
  if (entry.draftSendState != null || pendingAction) return null;
  if (failure?.choice === 'discard') return <AnswerNote>{say(text.discardFailed)}</AnswerNote>;

  const isRefused = entry.draftSendRefused === true;
  if (isRefused && entry.draftSendRefusedReason === 'rate_limited')
    return <AnswerNote>{say(text.rateLimited, { connector: connector.name })}</AnswerNote>;
  if (failure?.cause === 'unknown') return <AnswerNote>{say(connector.interrupted)}</AnswerNote>;
  if (!isRefused && !failure && entry.draftSendError == null) return null;
  return <AnswerNote>{say(sendErrorTextOf(entry, connector) ?? text.sendFailed)}</AnswerNote>;
}

function RetryCountdown({ connector, retryAtMs }: { connector: string; retryAtMs: number }) {
  const say = useTranslate();
  const { clock } = useClient();
  const [nowMs, setNowMs] = useState(() => serviceClock.now());
  useEffect(() => {
    const ticks = createPollingPolicy({ name: 'draft-retry-countdown', intervalMs: 1000, clock }).start(
      async () => setNowMs(serviceClock.now()),
    );
    return () => ticks.dispose();
  }, [clock]);
  const seconds = Math.max(1, Math.ceil((retryAtMs - nowMs) / 1000));
  return (
    <p className="tamb-request__text" role="status">
      {say(text.retrying, { connector, seconds })}
    </p>
  );
}
