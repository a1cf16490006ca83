import type { ReactNode } from 'react';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { PinToggleMenuItem } from '../../settings-rows/bot/PinToggleMenuItem.tsx';
import type { RowPin } from '../libraryContext.ts';
import { text } from './messages.ts';

export interface LibraryItemMenuProps {
  itemKey: string;
  name: string;
  pin?: RowPin | null;
  /** Menu items that only this kind of library item has. */
  children?: ReactNode;
  /** Items after the one that pins, such as the one that deletes. */
  afterPin?: ReactNode;
}

export function LibraryItemMenu({ itemKey, name, pin, children, afterPin }: LibraryItemMenuProps) {
  const say = useTranslate();
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <IconButton
          icon="dots-3-horizontal"
          variant="ghost"
          size="sm"
          rounded
          aria-label={say(text.moreActionsFor, { name })}
          title={say(text.moreActions)}
          data-library-menu={itemKey}
        />
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" minWidth={160} aria-label={say(text.moreActions)}>
        {children}
        {pin && <PinToggleMenuItem isPinned={pin.isPinned} onSelect={pin.toggle} />}
        {afterPin}
      </KitMenu.Content>
    </KitMenu.Root>
  );
}

export function LibraryPinButton({ itemKey, name, pin }: { itemKey: string; name: string; pin: RowPin }) {
  const say = useTranslate();
  return (
    <IconButton
      // A pinned row goes to the top, and the next one to pin comes under the pointer.
      data-toggles="pin"
      icon="pin"
      iconVariant={pin.isPinned ? 'filled' : 'outline'}
      variant="ghost"
      size="sm"
      rounded
      aria-label={say(text.pinNamed, { name })}
      aria-pressed={pin.isPinned}
      title={say(pin.isPinned ? text.unpin : text.pin)}
      data-library-pin={itemKey}
      onClick={pin.toggle}
    />
  );
}
