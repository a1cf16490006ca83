import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useShownReactions } from '../../../client/reactions/useShownReactions.ts';
import { KitToolbar } from '../../../platform/app-kit/buttons/KitToolbar.tsx';
import { KitPopover } from '../../../platform/app-kit/floating/KitPopover.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { EmojiPickerPopover } from '../emoji-picker/EmojiPickerPopover.tsx';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { reactorOf } from './aggregateReactions.ts';
import { text } from './messages.ts';
import './reactions.css';
import { useReactionToggle } from './useReactionToggle.ts';

const QUICK_REACTIONS = ['👍', '❤️', '😂', '🎉', '🙏', '👀', '👎'];

export interface ReactionPickerProps {
  entry: TranscriptEntry;
  /** The button that opened it, and gets the focus back. */
  anchor: RefObject<HTMLElement | null>;
  onClose(): void;
}

/** The usual few at once, and all emoji one step further. */
export function ReactionPicker({ entry, anchor, onClose }: ReactionPickerProps) {
  const say = useTranslate();
  const [showsAll, setShowsAll] = useState(false);
  const interactions = useTranscriptInteractions();
  const toggle = useReactionToggle(entry);
  const reactor = reactorOf(interactions.viewer);
  const mine = new Set(
    useShownReactions(interactions, entry).flatMap(({ by, emoji }) => (reactor.isMine(by) ? emoji : [])),
  );
  const close = () => {
    anchor.current?.focus({ preventScroll: true });
    onClose();
  };
  const closeUnseen = useEffectEvent(close);
  useEffect(() => {
    const button = anchor.current;
    // The emoji search stays open: if it closed, its next letters would land in the prompt.
    if (!button || showsAll) return undefined;
    // The picker moves with its message, and would still take the keys when nobody sees it.
    let wasSeen = false;
    const sight = new IntersectionObserver((changes) => {
      const isSeen = changes.at(-1)!.isIntersecting;
      if (wasSeen && !isSeen) closeUnseen();
      wasSeen = isSeen;
    });
    sight.observe(button);
    return () => sight.disconnect();
  }, [anchor, showsAll]);
  const pick = (emoji: string) => {
    toggle(emoji, anchor.current);
    close();
  };
  const popup = { anchor, placement: 'top-end', offset: 8, finalFocus: false } as const;
  if (showsAll)
    return (
      <EmojiPickerPopover
        {...popup}
        open
        onOpenChange={close}
        markedNatives={mine}
        onPick={({ native }) => pick(native)}
      />
    );
  return (
    <KitPopover.Root
      open
      onOpenChange={(_, { event: { target } }) => {
        // A press on the button closes it by itself.
        if (!(target instanceof Node && anchor.current?.contains(target))) close();
      }}
    >
      <KitPopover.Popup
        {...popup}
        aria-label={say(text.pick)}
        surfaceStyle={{ padding: 4, width: 'auto', maxWidth: 'none' }}
      >
        <KitToolbar className="tamb-quick-reactions" aria-label={say(text.reactions)}>
          {QUICK_REACTIONS.map((emoji) => (
            <button key={emoji} type="button" aria-pressed={mine.has(emoji)} onClick={() => pick(emoji)}>
              {emoji}
            </button>
          ))}
          <button type="button" aria-label={say(text.more)} onClick={() => setShowsAll(true)}>
            <Icon name="plus" size={16} color="secondary" />
          </button>
        </KitToolbar>
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}
