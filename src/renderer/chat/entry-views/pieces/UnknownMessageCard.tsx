import { useEffect } from 'react';
import type { SendMessageEntry, TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { entryTimestampOf } from '../../rows/entryTraits.ts';
import { EntryCardFrame, EntryRowShell } from '../shell/EntryRowShell.tsx';
import { text } from './messages.ts';
import { payloadSummaryText } from './payloadSummary.ts';
import './unknownMessageCard.css';

export interface UnknownMessageCardProps {
  content?: string;
  /** `unknown` is for what a newer version shows, `retired` for what an older one did. */
  variant?: 'unknown' | 'retired';
}

export function UnknownMessageCard({ content, variant = 'unknown' }: UnknownMessageCardProps) {
  const say = useTranslate();
  const unknown = content ? text.unknownMessageWithText : text.unknownMessage;
  return (
    <div className="tamb-unknown-message-card">
      {content && (
        <KitText as="p" dir="auto">
          {content}
        </KitText>
      )}
      <KitText as="p" level={content ? 'label' : 'body1'} color="secondary">
        {say(variant === 'retired' ? text.retiredMessage : unknown)}
      </KitText>
    </div>
  );
}

const UnknownRow = ({
  entry,
  className,
  content,
}: {
  entry: TranscriptEntry;
  className: string;
  content?: string;
}) => (
  <EntryRowShell entry={entry}>
    <EntryCardFrame className={className} variant="tab" timestampMs={entryTimestampOf(entry)}>
      <UnknownMessageCard content={content} />
    </EntryCardFrame>
  </EntryRowShell>
);

export const UnknownMessageRow = ({ entry }: { entry: SendMessageEntry }) => (
  <UnknownRow
    entry={entry}
    className="tamb-unknown-message-card-wrap"
    content={payloadSummaryText(entry.message)}
  />
);

/** Types that have been reported, each once. */
const reportedTypes = new Set<string>();

/** A message of a type that no card draws, such as a newer version's. */
export function UnclaimedMessageRow({ entry }: { entry: SendMessageEntry }) {
  const { reportClientFailure } = useClient().reports;
  const { kind, message } = entry;
  useEffect(() => {
    if (reportedTypes.has(message.type)) return;
    reportedTypes.add(message.type);
    reportClientFailure({
      kind: 'unclaimed_card_key',
      entryKind: kind,
      occurrence: reportedTypes.size,
    });
  }, [reportClientFailure, kind, message.type]);
  return <UnknownMessageRow entry={entry} />;
}

/** Kinds that have been reported. Each is reported once, however often its rows scroll into view. */
const reportedKinds = new Set<string>();

export function UnknownKindRow({ entry }: { entry: TranscriptEntry }) {
  const { kind, id } = entry;
  useEffect(() => {
    if (reportedKinds.has(kind)) return;
    reportedKinds.add(kind);
    captureError(new Error('unknown-kind'), {
      area: 'transcript-row',
      level: 'warning',
      tags: { entryId: id || 'unidentified' },
    });
  }, [kind, id]);
  return <UnknownRow entry={entry} className="tamb-unknown-kind-card-wrap" />;
}
