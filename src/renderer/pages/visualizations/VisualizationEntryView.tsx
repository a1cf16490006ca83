import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { type Visualization, visualizationOf } from '../../../card-formats/visualization.ts';
import { MessageProse } from '../../chat/entry-views/body/MessageProse.tsx';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import { EntryCardFrame, EntryRowShell } from '../../chat/entry-views/shell/EntryRowShell.tsx';
import { RowContent } from '../../chat/entry-views/shell/RowContent.tsx';
import { entryTimestampOf } from '../../chat/rows/entryTraits.ts';
import { LinkAnchor } from '../../chat/links/LinkAnchor.tsx';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { writeClipboard } from '../../platform/clipboard/writeClipboard.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { VisualizationCard } from './VisualizationCard.tsx';

const wordsOf = ({ title, summary }: Visualization) => `${title}\n\n${summary}`;

interface DrawnEntry {
  entry: SendMessageEntry;
  visualization: Visualization;
}

/** A message in which a Bot draws something. */
export function VisualizationEntryView({ entry }: CardViewProps<SendMessageEntry>) {
  const isOn = useFeatureGate('tamb_visualizations');
  const visualization = visualizationOf(entry);
  if (!visualization) return <UnknownMessageRow entry={entry} />;
  if (!isOn) return <VisualizationPlainMessage {...{ entry, visualization }} />;
  return (
    <EntryRowShell entry={entry} onCopy={() => writeClipboard(wordsOf(visualization))}>
      <EntryCardFrame
        className="tamb-visualization-entry"
        variant="widget"
        timestampMs={entryTimestampOf(entry)}
      >
        <VisualizationCard entryId={entry.id} visualization={visualization} />
        <ChannelLine entry={entry} channel={visualization.channel} />
      </EntryCardFrame>
    </EntryRowShell>
  );
}

function ChannelLine({ entry, channel }: { entry: SendMessageEntry; channel: string | undefined }) {
  const say = useTranslate();
  if (!channel?.trim()) return null;
  const words = say(text.postedIn, { channel });
  const { channelPermalink } = entry;
  return (
    <KitText as="p" level="label" color="tertiary" className="tamb-visualization__channel">
      {channelPermalink ? (
        <LinkAnchor href={channelPermalink} anchorStyle="muted">
          {words}
        </LinkAnchor>
      ) : (
        words
      )}
    </KitText>
  );
}

const VisualizationPlainMessage = ({ entry, visualization }: DrawnEntry) => (
  <EntryRowShell entry={entry} onCopy={() => writeClipboard(wordsOf(visualization))}>
    <RowContent timestampMs={entryTimestampOf(entry)}>
      <MessageProse content={wordsOf(visualization)} isSourceTrusted />
      <ChannelLine entry={entry} channel={visualization.channel} />
    </RowContent>
  </EntryRowShell>
);
