import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export function PinToggleMenuItem({ isPinned, onSelect }: { isPinned: boolean; onSelect(): void }) {
  const say = useTranslate();
  return (
    <KitMenu.Item leading={<Icon name={isPinned ? 'pin-slash' : 'pin'} />} onSelect={onSelect}>
      {say(isPinned ? text.unpin : text.pin)}
    </KitMenu.Item>
  );
}
