import { memo, useId } from 'react';
import { cardListOf } from '../../../../card-formats/entryCards.ts';
import type { EntryOfKind, SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { widgetOf } from '../../../client/entries/widgetState.ts';
import { parseRichTextDoc } from '../../../client/rich-text/richTextDoc.ts';
import { isTeachRecording } from '../../../client/rich-text/teachRecordingText.ts';
import { KitTypingIndicator } from '../../../platform/app-kit/status/activity.tsx';
import { writeClipboard } from '../../../platform/clipboard/writeClipboard.ts';
import { MessageCards } from '../../cards/message/MessageCards.tsx';
import { copyMarkdown } from '../../copy/copyMarkdown.ts';
import { copySelectedProse } from '../../copy/copySelection.ts';
import { type PageInMessageProps, useFeatureViews } from '../../featureViews.ts';
import { closingLinkBotIdOf } from '../../links/closingBotLink.ts';
import { entryLinkItemsOf } from '../../links/entryLinkItems.ts';
import { MessageLinkItems } from '../../links/MessageLinkItems.tsx';
import { RichTextDocument } from '../../rich-text/RichTextDocument.tsx';
import { CloudAgentArtifactStrip } from '../../cloud-agents/CloudAgentArtifactStrip.tsx';
import { attachedTo } from '../../rows/entryAttachments.ts';
import { entryTextOf, entryTimestampOf, roleClassOf } from '../../rows/entryTraits.ts';
import { isStandaloneEmoji } from '../../rows/standaloneEmoji.ts';
import type { PageOfRun } from '../../rows/textRuns.ts';
import { ReadAloudPlace, SpokenOrWritten } from '../../voice-memos/memoParts.tsx';
import { AttachmentShell } from '../pieces/Attachments.tsx';
import { questionTextOf } from '../pieces/questionFacts.ts';
import { EntryRowShell } from '../shell/EntryRowShell.tsx';
import { RowContent } from '../shell/RowContent.tsx';
import { CloudAgentWakeRow } from '../system-events/CloudAgentWakeRow.tsx';
import { messageBodyLayoutOf } from './bodyLayout.ts';
import { BotLinkStack } from './BotLinkStack.tsx';
import { MessageAttachmentList } from './MessageAttachmentList.tsx';
import { MessageProse } from './MessageProse.tsx';
import { RecordingLine } from './RecordingLine.tsx';
import { ReferenceQuote } from './ReferenceQuote.tsx';
import { StandaloneEmoji } from './StandaloneEmoji.tsx';
import { TranscriptTableCard } from './TranscriptTableCard.tsx';

export interface MessageRowProps {
  entry: EntryOfKind<'message' | 'send-message'>;
  role?: 'user' | null;
  /** The text of this row, when the entry is drawn as several rows. */
  part?: string;
  /** The part is one table. */
  isTable?: boolean;
  /** The part is the link of this page. */
  page?: PageOfRun | undefined;
  /** A later message shows the page again. */
  isStale?: boolean;
  isEntryStart?: boolean;
  isEntryEnd?: boolean;
}

export function MessageRow({
  entry,
  role,
  part,
  isTable = false,
  page,
  isStale = false,
  isEntryStart = true,
  isEntryEnd = true,
}: MessageRowProps) {
  const timestampId = useId();
  const whole = entryTextOf(entry) ?? part ?? '';
  const content = part ?? whole;
  const isGrowing = entry.kind === 'message' ? entry.isStreaming : entry.streaming;
  const isStreaming = isEntryEnd && isGrowing;
  const layout = messageBodyLayoutOf({
    content,
    isStreaming,
    ...(isEntryEnd && attachedTo(entry)),
  });
  const richText = entry.kind === 'message' ? entry.richText : undefined;
  const isEmoji = !isStreaming && isStandaloneEmoji(content);

  const mayShowLinkCards = part === undefined && (role === 'user' || entry.kind === 'send-message');
  const linkItems = mayShowLinkCards ? entryLinkItemsOf(entry) : null;

  const linkedBotId = isEntryEnd ? closingLinkBotIdOf(entry) : null;

  const prose = () => {
    if (layout.isThinking) return <KitTypingIndicator />;
    if (isEmoji) return <StandaloneEmoji text={content} />;
    if (page && entry.kind === 'send-message')
      return <PageInMessage {...{ entry, page }} isSuperseded={isStale} />;
    if (isTable) return <TranscriptTableCard text={content} isStreaming={isStreaming === true} />;
    if (linkItems)
      return (
        <>
          {linkItems.leadIn && <MessageProse content={linkItems.leadIn} isSourceTrusted />}
          <MessageLinkItems {...linkItems} />
        </>
      );
    if (richText)
      return <WrittenText richText={richText} plainText={content} onUserBubble={role === 'user'} />;
    // Text that people wrote shows no pictures, and its links lead nowhere in the app.
    return (
      <MessageProse {...{ content, isStreaming }} isSourceTrusted={roleClassOf(entry) === 'assistant'} />
    );
  };
  const written = layout.hasProse && prose();
  const isOwn = role === 'user' && entry.kind === 'message';
  const text = isOwn && written ? <SpokenOrWritten entry={entry}>{written}</SpokenOrWritten> : written;
  const attached = [...(layout.attached?.images ?? []), ...(layout.attached?.files ?? [])];
  const body = (
    <RowContent
      role={role}
      isBare={isEmoji || linkItems !== null}
      timestampMs={entryTimestampOf(entry)}
      timestampId={timestampId}
    >
      {role === 'user' && isTeachRecording(richText) && <RecordingLine />}
      {isEntryStart && entry.kind === 'send-message' && entry.cloudAgentWake && (
        <CloudAgentWakeRow wake={entry.cloudAgentWake} />
      )}
      {richText && <ReferenceQuote richText={richText} onUserBubble={role === 'user'} />}
      {cardListOf(entry) ? <MessageCards entry={entry} prose={text} /> : text}
      {isEntryEnd && role !== 'user' && <ReadAloudPlace entry={entry} />}
      {linkedBotId && <BotLinkStack botId={linkedBotId} />}
      {isEntryEnd && entry.kind === 'send-message' && <CloudAgentArtifactStrip entry={entry} />}
      {layout.attached && <MessageAttachmentList attachments={attached} isBelowProse={layout.hasProse} />}
    </RowContent>
  );
  // Pictures below a table have a row of their own.
  if (!layout.hasProse)
    return (
      <AttachmentShell {...{ entry, isEntryEnd }} attachments={attached}>
        {body}
      </AttachmentShell>
    );
  const copy = () => (richText ? writeClipboard(whole) : copyMarkdown(whole));
  return (
    // Half an answer would pass for the whole.
    <EntryRowShell entry={entry} isEntryEnd={isEntryEnd} onCopy={whole && !isGrowing ? copy : undefined}>
      {body}
    </EntryRowShell>
  );
}

function PageInMessage(props: PageInMessageProps) {
  const { PageInMessage: View } = useFeatureViews();
  return <View {...props} />;
}

interface WrittenTextProps {
  richText: string;
  plainText: string;
  onUserBubble: boolean;
}

/** A message as its author saw it in the editor, with its chips. */
const WrittenText = memo(function WrittenText({ richText, plainText, onUserBubble }: WrittenTextProps) {
  const doc = parseRichTextDoc(richText);
  if (!doc.content?.length) return <MessageProse content={plainText} />;
  return (
    <div className="tamb-message-prose" dir="auto" onCopy={copySelectedProse}>
      <RichTextDocument doc={doc} onUserBubble={onUserBubble} />
    </div>
  );
});

/** A question whose answer stands below it as the user's message. */
export function WidgetMessageRow({ entry }: { entry: SendMessageEntry }) {
  const prompt = widgetOf(entry)?.prompt ?? '';
  return (
    <EntryRowShell entry={entry} onCopy={() => writeClipboard(prompt)}>
      <RowContent timestampMs={entryTimestampOf(entry)}>
        <MessageProse content={questionTextOf(entry)} isSourceTrusted />
      </RowContent>
    </EntryRowShell>
  );
}
