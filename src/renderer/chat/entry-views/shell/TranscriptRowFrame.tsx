import type { ComponentProps } from 'react';
import { KitSystemEvent } from '../../../platform/app-kit/text/systemEvent.tsx';
import './transcriptRow.css';

export interface TranscriptRowFrameProps extends ComponentProps<typeof KitSystemEvent> {
  /** `message` fills the column like a card; `timeline` is one line. */
  frame?: 'message' | 'timeline';
  isGroupStart?: boolean;
  isInsideRow?: boolean;
  collapsesWhenEmpty?: boolean;
}

/** The frame of an event between the messages. Its row brings the space above it. */
export const TranscriptRowFrame = ({
  frame = 'timeline',
  isGroupStart = false,
  isInsideRow = false,
  collapsesWhenEmpty = false,
  ...attributes
}: TranscriptRowFrameProps) => (
  <KitSystemEvent
    {...attributes}
    data-find-skip="card"
    data-row-frame={frame}
    data-group-start={frame === 'message' && isGroupStart ? '' : undefined}
    data-inside-row={isInsideRow || undefined}
    data-collapses={collapsesWhenEmpty || undefined}
  />
);
