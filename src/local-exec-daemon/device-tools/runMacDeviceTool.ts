import { runAppleEventsTool } from './appleEvents.ts';
import { calendarSourceOf } from './calendar/calendarSource.ts';
import { readCalendar } from './calendar/readCalendar.ts';
import { writeCalendar } from './calendar/writeCalendar.ts';
import { type CompanionClient, companionFor } from './companion.ts';
import { readContacts } from './contacts.ts';
import { readReminders } from './reminders/readReminders.ts';
import { remindersSourceOf } from './reminders/remindersSource.ts';
import { writeReminders } from './reminders/writeReminders.ts';
import { quoted, ToolError } from './toolError.ts';
import { TOOL } from './toolIds.ts';

export async function runMacDeviceTool(
  client: CompanionClient,
  toolId: string,
  input: unknown,
  receivedAtMs: number,
  signal?: AbortSignal,
): Promise<object> {
  const companion = companionFor(client, signal);
  switch (toolId) {
    case TOOL.readCalendar:
      return readCalendar(calendarSourceOf(companion), input, receivedAtMs);
    case TOOL.writeCalendar:
      return writeCalendar(calendarSourceOf(companion), input);
    case TOOL.readReminders:
      return readReminders(remindersSourceOf(companion), input);
    case TOOL.writeReminders:
      return writeReminders(remindersSourceOf(companion), input);
    case TOOL.contacts:
      return readContacts(companion, input);
    default: {
      const result = await runAppleEventsTool(toolId, input, companion);
      if (!result) throw new ToolError('unsupported', `This Mac has no ${quoted(toolId)} tool.`);
      return result;
    }
  }
}
