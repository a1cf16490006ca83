import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { deviceAppTexts } from '../../computer/permissions/deviceApps.ts';
import { text } from './messages.ts';

/** Apps and data of the user's own Mac, as the marketplace lists them. */
export const MAC_APP_KEYS = [
  'messages',
  'mail',
  'notes',
  'reminders',
  'calendar',
  'location',
  'contacts',
  'obsidian',
] as const;
export type MacAppKey = (typeof MAC_APP_KEYS)[number];

/** Those that need one permission of macOS, and nothing more. */
export type AppleDataApp = Exclude<MacAppKey, 'messages' | 'mail' | 'obsidian'>;

export function macAppTexts(app: MacAppKey): { name: MessageId; subtitle: MessageId } {
  if (app === 'messages') return { name: text.messages, subtitle: text.messagesUse };
  if (app === 'obsidian') return { name: text.obsidian, subtitle: text.obsidianUse };
  const { label, secondLine } = deviceAppTexts(app);
  return { name: label, subtitle: secondLine };
}

export const MAC_APP_ICONS = {
  messages: 'chat-bubble',
  mail: 'envelope',
  notes: 'file-text',
  reminders: 'list-checks',
  calendar: 'calendar',
  location: 'map-pin',
  contacts: 'people',
  obsidian: 'vault',
} as const satisfies Record<MacAppKey, string>;

export const TOOLS_OF_APP: Record<AppleDataApp, readonly MessageId[]> = {
  notes: [text.toolReadNotes, text.toolWriteNotes],
  reminders: [text.toolReadReminders, text.toolWriteReminders],
  calendar: [text.toolReadCalendar, text.toolWriteCalendar],
  location: [text.toolLocation],
  contacts: [text.toolContacts],
};
