import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { ActionItem } from './ActionItem.tsx';

export interface NewBotActions {
  onNewBot(): void;
  onNewSection(): void;
}

// LATER(new-chats): "New Bot" opens the launcher, with the entry point "rail" from there, and group chats join this menu.
export function NewBotMenu({ actions }: { actions: NewBotActions }) {
  const say = useTranslate();
  return (
    <>
      <ActionItem icon="plus" onSelect={actions.onNewBot}>
        {say(text.newBot)}
      </ActionItem>
      <ActionItem icon="folder-plus" onSelect={actions.onNewSection}>
        {say(text.newSection)}
      </ActionItem>
    </>
  );
}
