import { type ReactNode, useCallback } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { useAuthState } from '../../client/account/useAuth.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitTimestamp } from '../../platform/app-kit/text/KitTimestamp.tsx';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { cardNameOf } from '../entry-views/reply-quote/cardNames.ts';
import { ReplyPreviewContent } from '../entry-views/reply-quote/ReplyQuoteBody.tsx';
import { replyPreviewOf } from '../entry-views/reply-quote/replyPreview.ts';
import { otherAuthorNameOf } from './entryAuthorName.ts';
import { text } from './messages.ts';
import './references.css';
import { useShownTranscript } from './shownTranscript.ts';

const MOST_PREVIEW_CHARACTERS = 600;

/** An entry in words, without its markdown. */
export function previewTextOf({ say }: Pick<Texts, 'say'>, entry: TranscriptEntry): string {
  const preview = replyPreviewOf(entry);
  switch (preview.kind) {
    case 'user-text':
    case 'assistant-text':
      return (
        markdownToPlainText(preview.text, MOST_PREVIEW_CHARACTERS, 'as-shown').text.trim() || say(text.empty)
      );
    case 'image':
      return say(text.image);
    case 'file':
      return preview.name ?? say(text.file);
    case 'link':
      return shortWebAddress(preview.url);
    case 'card':
      return preview.title ?? say(cardNameOf(preview.type));
    case 'missing':
      return say(text.unavailable);
  }
}

export function useBotName(agentId: string | undefined): string | undefined {
  return useStoreSelector(
    useClient().roster.snapshots,
    useCallback(({ agentsById }) => agentsById.get(agentId ?? '')?.name, [agentId]),
  );
}

interface PreviewBubbleProps {
  sender: string;
  timestampMs?: number | undefined;
  variant?: 'full' | 'compact' | 'placeholder';
  children: ReactNode;
}

export function PreviewBubble({ sender, timestampMs, variant = 'full', children }: PreviewBubbleProps) {
  const { locale } = useTexts();
  const date = new Date(timestampMs ?? Number.NaN);
  return (
    <div className="tamb-entry-preview" data-variant={variant}>
      <div>
        <bdi>{sender}</bdi>
        {!Number.isNaN(date.getTime()) && (
          <KitTimestamp dateTime={date.toISOString()}>{dateText(date, 'dayAndTime', locale)}</KitTimestamp>
        )}
      </div>
      <p dir="auto">{children}</p>
    </div>
  );
}

/** Who wrote an entry; null for the user. */
export function useOtherAuthorName(agentId: string | undefined): (entry: TranscriptEntry) => string | null {
  const texts = useTexts();
  const botName = useBotName(agentId);
  const { status } = useAuthState();
  const authId = status.kind === 'logged-in' ? status.authId : undefined;
  const viewer = useShownTranscript()?.viewer;
  return (entry) => otherAuthorNameOf(texts, entry, { botName, authId, viewer });
}

export function EntryPreview({ entry, isCompact = false }: { entry: TranscriptEntry; isCompact?: boolean }) {
  const texts = useTexts();
  const authorNameOf = useOtherAuthorName(useShownTranscript()?.agentId);
  const preview = replyPreviewOf(entry);
  return (
    <PreviewBubble
      sender={authorNameOf(entry) ?? texts.say(text.you)}
      timestampMs={entry.timestampMs}
      variant={isCompact ? 'compact' : 'full'}
    >
      {'text' in preview ? (
        previewTextOf(texts, entry)
      ) : (
        <ReplyPreviewContent preview={preview} variant="pill" />
      )}
    </PreviewBubble>
  );
}
