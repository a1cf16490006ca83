import type { ReactNode } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { EntryCardFrame, EntryRowShell } from '../entry-views/shell/EntryRowShell.tsx';
import { entryTimestampOf } from '../rows/entryTraits.ts';
import { useAnswerable } from './answerable.ts';
import { text } from './messages.ts';
import { SettledLine } from './SettledLine.tsx';

export interface RequestEntryProps {
  entry: SendMessageEntry;
  variant?: 'widget' | 'question';
  /** An outcome stands bare: without the row's frame, time and actions. */
  isBare?: boolean;
  /** What another member is asked about. */
  subject?: string;
  onCopy?: () => Promise<void>;
  children: ReactNode;
}

/** The row of a request. Viewers whom it doesn't address see only whom it waits for. */
export function RequestEntry({
  entry,
  variant = 'widget',
  isBare,
  subject,
  onCopy,
  children,
}: RequestEntryProps) {
  const say = useTranslate();
  const answerable = useAnswerable(entry);
  if (answerable.kind === 'waits-for') {
    const { name } = answerable;
    const label = name ? say(text.waitingFor, { name }) : say(text.waitingForMember);
    return <SettledLine outcome="waiting" label={label} detail={subject} />;
  }
  if (isBare) return children;
  return (
    <EntryRowShell entry={entry} onCopy={onCopy}>
      <EntryCardFrame className="tamb-request-entry" variant={variant} timestampMs={entryTimestampOf(entry)}>
        {children}
      </EntryCardFrame>
    </EntryRowShell>
  );
}
