import { flag, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcNullable, rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { Companion } from '../companion.ts';
import { instantText, localMidnight, timeText } from '../localTime.ts';
import { storedInstant } from '../timeShapes.ts';
import { type Container, container } from '../writeTargets.ts';

const reminder = rpcObject({
  id: text,
  title: text,
  listId: text,
  dueDate: rpcNullable(storedInstant),
  completed: flag,
  completionDate: rpcNullable(storedInstant),
  notes: rpcNullable(text),
});
export type Reminder = Checked<typeof reminder>;

const reminderReply = rpcObject({ reminder });

export const remindersSourceOf = ({ read, write }: Companion) => ({
  lists: async () => (await read('reminders/lists', {}, rpcObject({ lists: rpcArray(container) }))).lists,
  async listReminders(lists: readonly Container[], status: 'incomplete' | 'completed' | null) {
    const wanted = { listIds: lists.map(({ id }) => id), status };
    return (await read('reminders/list', wanted, rpcObject({ reminders: rpcArray(reminder) }))).reminders;
  },
  findReminder: async (reminderId: string) =>
    (await read('reminders/find', { reminderId }, rpcObject({ reminder: rpcNullable(reminder) }))).reminder,
  /** Null for the user's default list. */
  createReminder: async (listId: string | null, fields: object) =>
    (await write('reminders/create', { listId, fields }, reminderReply)).reminder,
  updateReminder: async (reminderId: string, fields: object) =>
    (await write('reminders/update', { reminderId, fields }, reminderReply)).reminder,
  deleteReminder: (reminderId: string) => write('reminders/delete', { reminderId }, rpcObject({})),
});
export type RemindersSource = ReturnType<typeof remindersSourceOf>;

const dueText = (ms: number) => timeText({ ms, allDay: ms === localMidnight(ms) });

export const summaryOf = (
  { id, title, listId, dueDate, completed, completionDate, notes }: Reminder,
  lists: readonly Container[],
) => ({
  id,
  title,
  listId,
  list: lists.find((list) => list.id === listId)?.title || undefined,
  due: dueDate ? dueText(Date.parse(dueDate)) : undefined,
  completed,
  completedAt: completionDate ? instantText(Date.parse(completionDate)) : undefined,
  notes: notes || undefined,
});
