import { useMemo } from 'react';
import type { UseCommands } from '../../client/paletteCommand.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../sidebar/messages.ts';

export const useCommands: UseCommands = () => {
  const say = useTranslate();
  const { launcher, desktop } = useClient();
  return useMemo(() => {
    if (desktop.popoutAgentId !== null) return [];
    return [
      {
        id: 'new-chat',
        label: say(text.newChat),
        icon: 'pencil-square',
        keywords: ['create', 'bot', 'compose', 'start'],
        shortcut: { hotkey: 'mod+n', group: 'chats' },
        run: () => launcher.open(),
      },
      {
        id: 'new-group-chat',
        label: say(text.newGroupChat),
        icon: 'people',
        keywords: ['create', 'room', 'start'],
        run: () => launcher.open({ isGroupMode: true }),
      },
    ];
  }, [launcher, desktop, say]);
};
