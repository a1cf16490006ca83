import { type ComponentProps, useContext } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { parseMessageAddress } from '../../../foundation/model/links/referenceLinks.ts';
import { useAgentTask } from '../../client/activity/useAgentTask.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { ReferencePill } from '../../platform/app-kit/chips/pills.tsx';
import { KitHoverCard } from '../../platform/app-kit/floating/KitHoverCard.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { shortenLabel } from '../chips/shortenLabel.ts';
import { EntryPreview, previewTextOf } from './EntryPreview.tsx';
import { text } from './messages.ts';
import { useShownTranscript } from './shownTranscript.ts';
import { type ThreadMessage, ThreadMessagePreview } from './ThreadMessagePreview.tsx';

const FULL_PREVIEW_PX = 280;
const COMPACT_PREVIEW_PX = 248;

/** A label that repeats the address, or has no letter or digit, tells the reader nothing. */
const visibleLabelOf = (label: string, address: string) =>
  label.trim() !== address && /[\p{L}\p{N}]/u.test(label) ? label.trim() : '';

/** A link to one message of the conversation or of its threads. */
export function MessageReference({ address, label: writtenLabel }: { address: string; label: string }) {
  const shown = useShownTranscript();
  const hasShell = useContext(ShellActionsContext) !== null;
  const label = visibleLabelOf(writtenLabel, address);
  const { taskId } = parseMessageAddress(address);
  if (taskId === null) {
    const entry = shown?.resolveEntry(address);
    return entry ? <MessageRefPill entry={entry} label={label} /> : label;
  }
  if (!shown || shown.followsReferences === false || !hasShell) return label;
  return <ThreadMessageRefPill agentId={shown.agentId} taskId={taskId} address={address} label={label} />;
}

const Pill = (props: Omit<ComponentProps<typeof ReferencePill>, 'iconName'>) => (
  <ReferencePill {...props} iconName="arrow-u-up-left" title="" variantClassName="tamb-pill--message-ref" />
);

/** Without a written label, a message is named by its first words. */
function useLabel(label: string, entry: TranscriptEntry | null | undefined): string {
  const texts = useTexts();
  return label || (entry ? shortenLabel(previewTextOf(texts, entry), 32) : texts.say(text.threadMessage));
}

function MessageRefPill({ entry, label }: { entry: TranscriptEntry; label: string }) {
  const say = useTranslate();
  const shown = useShownTranscript();
  const isFull = shown?.showsFullPreviews !== false;
  return (
    <KitHoverCard
      aria-label={say(text.previewName)}
      width={isFull ? FULL_PREVIEW_PX : COMPACT_PREVIEW_PX}
      content={<EntryPreview entry={entry} isCompact={!isFull} />}
    >
      <Pill
        label={useLabel(label, entry)}
        onClick={(event) => {
          event.preventDefault();
          if (shown?.isEntryInScope(entry.id)) shown.scrollToEntry(entry.id);
          else shown?.revealEntry(entry.id);
        }}
      />
    </KitHoverCard>
  );
}

function ThreadMessageRefPill({ agentId, taskId, address, label }: ThreadMessage & { label: string }) {
  const say = useTranslate();
  const shown = useShownTranscript();
  const shell = useContext(ShellActionsContext);
  const entry = shown?.resolveEntry(address);
  const threadName = useAgentTask({ agentId, taskId })?.name ?? '';
  const pill = (
    <Pill
      label={useLabel(label || (entry ? '' : threadName), entry)}
      data-thread-message-ref={address}
      onClick={(event) => {
        event.preventDefault();
        event.stopPropagation();
        shell?.openThread({ agentId, taskId, focusEntryId: address });
      }}
    />
  );
  if (shown?.showsFullPreviews === false) return pill;
  return (
    <KitHoverCard
      aria-label={say(text.previewName)}
      width={FULL_PREVIEW_PX}
      content={
        entry ? <EntryPreview entry={entry} /> : <ThreadMessagePreview {...{ agentId, taskId, address }} />
      }
    >
      {pill}
    </KitHoverCard>
  );
}
