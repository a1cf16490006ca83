import { type ReactNode, useContext, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useShownReactions } from '../../../client/reactions/useShownReactions.ts';
import { lazyModule } from '../../../platform/lazyModule.tsx';
import type { MessageToolbarProps } from '../hover-actions/MessageToolbar.tsx';
import type { MessageHandlers } from '../hover-actions/useMessageActions.ts';
import { RowEngagedContext } from '../hover-actions/useRowEngagement.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { ReactionStrip } from '../reactions/ReactionStrip.tsx';
import { RowContent } from './RowContent.tsx';

const MessageToolbar = lazyModule(
  () => import('../hover-actions/MessageToolbar.tsx'),
).component<MessageToolbarProps>((module) => module.MessageToolbar);

export interface EntryRowShellProps extends MessageHandlers {
  entry: TranscriptEntry;
  /** Whether this is the entry's last row, which shows the reactions. */
  isEntryEnd?: boolean;
  /** A `RowContent` or an `EntryCardFrame`. */
  children: ReactNode;
}

/** Adds the actions and the reactions to what an entry shows. */
export function EntryRowShell({ entry, isEntryEnd = true, children, ...handlers }: EntryRowShellProps) {
  const [shell, setShell] = useState<HTMLDivElement | null>(null);
  const [isPicking, setIsPicking] = useState(false);
  const isEngaged = useContext(RowEngagedContext);
  const reactions = useShownReactions(useTranscriptInteractions(), entry);
  // The strip itself knows when its last reaction has faded out.
  const [hasStrip, setHasStrip] = useState(reactions.length > 0);
  if (reactions.length > 0 && !hasStrip) setHasStrip(true);
  const anchor = (isEngaged || isPicking) && shell?.querySelector('.tamb-row-content');
  return (
    <div ref={setShell} className="tamb-entry">
      {children}
      {anchor && (
        <MessageToolbar {...handlers} {...{ entry, anchor, isPicking }} onPickingChange={setIsPicking} />
      )}
      {isEntryEnd && hasStrip && <ReactionStrip entry={entry} reactions={reactions} />}
    </div>
  );
}

export interface EntryCardFrameProps {
  className: string;
  variant: 'tab' | 'question' | 'widget';
  role?: string;
  timestampMs: number | null;
  children: ReactNode;
}

export const EntryCardFrame = ({ variant, timestampMs, children, ...attributes }: EntryCardFrameProps) => (
  <div {...attributes} data-card-frame={variant}>
    <RowContent timestampMs={timestampMs}>{children}</RowContent>
  </div>
);
