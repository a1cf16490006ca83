import type { Texts } from '../../../foundation/messages/texts.ts';
import { formatHotkeys } from '../../platform/input/hotkeyText.ts';
import { text } from './messages.ts';
import type { ListedShortcut } from './shortcutActions.ts';

export interface HelpRow {
  id: string;
  label: string;
  hint?: string;
  chords: string[][];
  /** `slash`: a chord for each direction. `or`: either does the same. */
  separator: 'slash' | 'or';
}

export interface HelpGroup {
  title: string;
  rows: HelpRow[];
}

const GROUPS = ['general', 'chats', 'writing', 'navigation', 'window'] as const;

export function helpGroupsOf(
  actions: readonly ListedShortcut[],
  { say }: Texts,
  isMac: boolean,
): HelpGroup[] {
  const row = (
    group: (typeof GROUPS)[number],
    id: string,
    label: string,
    hotkey: string,
    more?: Partial<HelpRow>,
  ) => ({
    group,
    id,
    label,
    chords: formatHotkeys(hotkey, isMac, say),
    separator: 'or' as const,
    ...more,
  });
  const hasSidebar = actions.some(({ id }) => id === 'next-chat');
  const rows = [
    ...actions.flatMap(({ id, hotkey, help }) => (help ? row(help.group, id, help.label, hotkey) : [])),
    // The keys below are bound by the switcher, the chat, the composer and the host.
    ...(hasSidebar
      ? [
          row('navigation', 'switch-chats', say(text.switchChats), 'ctrl+tab', {
            hint: say(text.switchChatsHint),
          }),
          row('navigation', 'chat-by-number', say(text.chatByNumber), 'mod+1–9'),
        ]
      : []),
    row('chats', 'find', say(text.find), 'mod+f'),
    row('writing', 'send', say(text.send), 'enter'),
    row('writing', 'new-line', say(text.newLine), 'shift+enter'),
    row('window', 'zoom', say(text.zoom), 'mod+plus, mod+-', { separator: 'slash' }),
    row('window', 'reset-zoom', say(text.resetZoom), 'mod+0'),
    row('window', 'full-screen', say(text.fullScreen), isMac ? 'ctrl+meta+f' : 'f11'),
    row('window', 'quit', say(text.quit), 'mod+q'),
  ];
  return GROUPS.map((name) => ({ title: say(text[name]), rows: rows.filter(({ group }) => group === name) }));
}
