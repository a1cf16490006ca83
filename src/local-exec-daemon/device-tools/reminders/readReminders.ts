import { anyValue, choice, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { localTimeZone } from '../localTime.ts';
import { ToolError } from '../toolError.ts';
import { TOOL } from '../toolIds.ts';
import { checkedInput, limitOf } from '../toolInput.ts';
import { type Reminder, type RemindersSource, summaryOf } from './remindersSource.ts';

const shape = rpcObject({
  status: rpcOptional(choice('incomplete', 'completed', 'all')),
  listId: rpcOptional(text),
  limit: rpcOptional(anyValue),
});

/** What is due soonest comes first, and so does what was completed last. */
function rankOf({ completed, dueDate, completionDate }: Reminder): number {
  if (completed) return completionDate ? -Date.parse(completionDate) : 0;
  return dueDate ? Date.parse(dueDate) : Number.MAX_SAFE_INTEGER;
}

export async function readReminders(source: RemindersSource, input: unknown) {
  const { status = 'incomplete', listId, ...given } = checkedInput(TOOL.readReminders, shape, input);
  const limit = limitOf(given.limit, 50, 200);
  const lists = await source.lists();
  const chosen = listId ? lists.filter(({ id }) => id === listId) : lists;
  if (listId && chosen.length === 0)
    throw new ToolError('not_found', `${TOOL.readReminders}: no Reminders list has id ${listId}`);
  const reminders = (await source.listReminders(chosen, status === 'all' ? null : status)).sort(
    (a, b) =>
      Number(a.completed) - Number(b.completed) || rankOf(a) - rankOf(b) || a.title.localeCompare(b.title),
  );
  return {
    timeZone: localTimeZone(),
    lists,
    reminders: reminders.slice(0, limit).map((reminder) => summaryOf(reminder, lists)),
    truncated: reminders.length > limit,
  };
}
