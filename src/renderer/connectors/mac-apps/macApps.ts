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
