import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { type Visualization, visualizationOf } from '../../../card-formats/visualization.ts';
import { MessageProse } from '../../chat/entry-views/body/MessageProse.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { EntryCardFrame, EntryRowShell } from '../../chat/entry-views/shell/EntryRowShell.tsx';
import { RowContent } from '../../chat/entry-views/shell/RowContent.tsx';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { VisualizationCard } from './VisualizationCard.tsx';

const wordsOf = ({ title, summary }: Visualization) => `${title}\n\n${summary}`;

/** A message in which a Bot draws something. */
export function VisualizationEntryView({ entry }: CardViewProps<SendMessageEntry>) {
  const isOn = useFeatureGate('tamb_visualizations');
  const visualization = visualizationOf(entry);
  if (!visualization) return <UnknownMessageRow entry={entry} />;
  if (!isOn) return <VisualizationPlainMessage entry={entry} content={wordsOf(visualization)} />;
  return (
    <EntryRowShell entry={entry} onCopy={() => writeClipboard(wordsOf(visualization))}>
      <EntryCardFrame
        className="tamb-visualization-entry"
        variant="widget"
        timestampMs={entryTimestampOf(entry)}
      >
        <VisualizationCard entryId={entry.id} visualization={visualization} />
      </EntryCardFrame>
    </EntryRowShell>
  );
}

const VisualizationPlainMessage = ({ entry, content }: { entry: SendMessageEntry; content: string }) => (
  <EntryRowShell entry={entry} onCopy={() => writeClipboard(content)}>
    <RowContent timestampMs={entryTimestampOf(entry)}>
      <MessageProse content={content} isSourceTrusted />
    </RowContent>
  </EntryRowShell>
);
