import type { ReactNode } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { EmojiEntry } from './emojiCatalog.ts';
import { text } from './messages.ts';

export const EmojiSearchField = ({ children }: { children: ReactNode }) => (
  <label className="tamb-emoji-picker__search">
    <Icon name="search" color="tertiary" size="base" />
    {children}
  </label>
);

export function EmojiPickerFooter({
  entry,
  isPinned,
}: {
  entry?: EmojiEntry | undefined;
  isPinned: boolean;
}) {
  const say = useTranslate();
  return (
    <div className="tamb-emoji-picker__footer">
      {entry && (
        <>
          <span aria-hidden>{entry.native}</span>
          <KitText level="body2" truncate>
            {entry.name}
          </KitText>
          {isPinned && <Icon name="pin" color="secondary" size="sm" />}
          <KitText level="caption" color="tertiary">
            {say(isPinned ? text.unpinHint : text.pinHint)}
          </KitText>
        </>
      )}
    </div>
  );
}

export const EmojiPickerNotice = ({ children }: { children: string }) => (
  <div className="tamb-emoji-picker__notice" role="status">
    <KitText color="secondary">{children}</KitText>
  </div>
);
