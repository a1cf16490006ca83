import type { DevicePermission } from '../../foundation/mac-helper/deviceClients.ts';
import type { ConsentApp } from '../executor/toolSet.ts';
import { TOOL } from './toolIds.ts';

export const MAC_APPS: Record<DevicePermission, ConsentApp> = {
  calendar: { bundleId: 'com.apple.iCal', name: 'Calendar' },
  reminders: { bundleId: 'com.apple.reminders', name: 'Reminders' },
  contacts: { bundleId: 'com.apple.AddressBook', name: 'Contacts' },
  notes: { bundleId: 'com.apple.Notes', name: 'Notes' },
  mail: { bundleId: 'com.apple.mail', name: 'Mail' },
};

export const APP_BY_TOOL: ReadonlyMap<string, DevicePermission> = new Map([
  [TOOL.readCalendar, 'calendar'],
  [TOOL.writeCalendar, 'calendar'],
  [TOOL.readReminders, 'reminders'],
  [TOOL.writeReminders, 'reminders'],
  [TOOL.contacts, 'contacts'],
  [TOOL.readNotes, 'notes'],
  [TOOL.writeNotes, 'notes'],
  [TOOL.readMail, 'mail'],
  [TOOL.draftMail, 'mail'],
  [TOOL.mailAccounts, 'mail'],
  [TOOL.sendMail, 'mail'],
]);

export function devicePermissionText(app: DevicePermission, helper = 'Orvo Bot Helper'): string {
  const { name } = MAC_APPS[app];
  const settings = 'System Settings > Privacy & Security';
  switch (app) {
    case 'notes':
    case 'mail':
      return `Orvo Bot isn't allowed to control ${name} on this Mac. Turn on ${name} under ${helper} in ${settings} > Automation.`;
    case 'calendar':
      return `Calendar access for ${helper} is off or adds events only on this Mac. Give it Full Access in ${settings} > Calendars.`;
    case 'reminders':
      return `Reminders access for ${helper} is off on this Mac. Give it Full Access in ${settings} > Reminders.`;
    case 'contacts':
      return `Contacts access for ${helper} is off on this Mac. Turn it on in ${settings} > Contacts.`;
  }
}
