import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { ActionItem } from './ActionItem.tsx';

export interface NewBotActions {
  onNew(kind: 'bot' | 'group' | 'chat'): void;
  onNewSection(): void;
}

// LATER(telemetry): `reportBotCreate`, with the entry point "rail" from there.
export function NewBotMenu({ actions }: { actions: NewBotActions }) {
  const say = useTranslate();
  return (
    <>
      <ActionItem icon="plus" onSelect={() => actions.onNew('bot')}>
        {say(text.newBot)}
      </ActionItem>
      <ActionItem icon="pencil-square" onSelect={() => actions.onNew('chat')}>
        {say(text.newChat)}
      </ActionItem>
      <ActionItem icon="people" onSelect={() => actions.onNew('group')}>
        {say(text.newGroupChat)}
      </ActionItem>
      <ActionItem icon="folder-plus" onSelect={actions.onNewSection}>
        {say(text.newSection)}
      </ActionItem>
    </>
  );
}
