import { useRef } from 'react';
import { KitPopover, type KitPopoverPopupProps } from '../../../platform/app-kit/floating/KitPopover.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { EmojiPickerBody, type EmojiPickerBodyProps } from './EmojiPickerBody.tsx';
import { text } from './messages.ts';

export interface EmojiPickerPopoverProps
  extends EmojiPickerBodyProps,
    Pick<KitPopoverPopupProps, 'anchor' | 'placement' | 'offset' | 'finalFocus'> {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** The emoji data is fetched when it first opens. */
export function EmojiPickerPopover({
  open,
  onOpenChange,
  anchor,
  placement = 'bottom-start',
  offset = 4,
  finalFocus,
  ...body
}: EmojiPickerPopoverProps) {
  const say = useTranslate();
  const searchRef = useRef<HTMLInputElement>(null);
  return (
    <KitPopover.Root open={open} onOpenChange={(next) => onOpenChange(next)}>
      <KitPopover.Popup
        {...{ anchor, placement, offset, finalFocus }}
        // A user who is searching can go on when a new message moves the button away.
        sticky
        aria-label={say(text.choose)}
        initialFocus={searchRef}
        surfaceName="emoji-picker"
        surfaceStyle={{ padding: 0, width: 'auto', maxWidth: 'none' }}
      >
        <EmojiPickerBody {...body} searchRef={searchRef} />
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}
