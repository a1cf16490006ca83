/**
 * The backend's ids. Tools that phones also have use the phone's ids. The host finds a tool's app among the words of
 * its id.
 */
export const TOOL = {
  readCalendar: 'ios_read_calendar',
  writeCalendar: 'ios_write_calendar',
  readReminders: 'ios_read_reminders',
  writeReminders: 'ios_write_reminders',
  contacts: 'ios_read_contacts',
  readNotes: 'mac_read_notes',
  writeNotes: 'mac_write_notes',
  readMail: 'mac_read_mail',
  draftMail: 'mac_draft_mail',
  mailAccounts: 'mac_mail_accounts',
  sendMail: 'mac_send_mail',
  readObsidian: 'mac_read_obsidian',
  writeObsidian: 'mac_write_obsidian',
} as const;
