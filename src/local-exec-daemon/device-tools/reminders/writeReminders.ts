import { flag, nonBlankText, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type { NamedTime } from '../localTime.ts';
import { namedTime } from '../timeShapes.ts';
import { invalidInput, quoted, ToolError } from '../toolError.ts';
import { TOOL } from '../toolIds.ts';
import { checkedInput } from '../toolInput.ts';
import { type Container, containerTitled, isTitledAs, titleMismatch } from '../writeTargets.ts';
import { type RemindersSource, summaryOf } from './remindersSource.ts';

const details = { due: rpcOptional(namedTime), notes: rpcOptional(text), completed: rpcOptional(flag) };
const actionShape = rpcObject({ id: rpcOptional(nonEmptyText), delete: rpcOptional(flag) });
const targetShape = rpcObject({ id: nonEmptyText, currentTitle: text });
const changesShape = rpcObject({ title: rpcOptional(nonBlankText), ...details });
const newReminderShape = rpcObject({ title: nonBlankText, list: rpcOptional(nonBlankText), ...details });

const stored = ({ due, ...fields }: { due?: NamedTime }) => ({
  ...fields,
  ...(due && { dueDate: new Date(due.ms), allDay: due.allDay }),
});

/** Null when it is gone. Throws when it isn't the one that the Bot means, or can't be changed. */
async function findWritable(
  source: RemindersSource,
  lists: Container[],
  { id, currentTitle }: Checked<typeof targetShape>,
) {
  const found = await source.findReminder(id);
  if (!found) return null;
  if (!isTitledAs(found, currentTitle))
    throw titleMismatch(
      { noun: 'reminder', found, currentTitle },
      // The mismatch is still worth telling when this list can't be read.
      await source.listReminders(lists, 'incomplete').catch(() => []),
      (other) => `${quoted(other.title)} (id ${other.id})`,
    );
  const list = lists.find((candidate) => candidate.id === found.listId);
  if (list && !list.allowsModifications)
    throw new ToolError(
      'not_writable',
      `${quoted(found.title)} is in the list ${quoted(list.title)}, which doesn't allow changes, so nothing changed.`,
    );
  return found;
}

export async function writeReminders(source: RemindersSource, input: unknown): Promise<object> {
  const action = checkedInput(TOOL.writeReminders, actionShape, input);
  if (!action.delete && !action.id) {
    const { list, ...fields } = checkedInput(TOOL.writeReminders, newReminderShape, input);
    const lists = await source.lists();
    const listId = list ? containerTitled(list, lists, 'reminders').id : null;
    return {
      action: 'created',
      reminder: summaryOf(await source.createReminder(listId, stored(fields)), lists),
    };
  }

  const target = checkedInput(TOOL.writeReminders, targetShape, input);
  const changes = checkedInput(TOOL.writeReminders, changesShape, input);
  if (!action.delete && Object.keys(changes).length === 0)
    throw invalidInput(TOOL.writeReminders, 'nothing to change was given');
  const lists = await source.lists();
  const found = await findWritable(source, lists, target);
  if (action.delete) {
    if (!found) return { action: 'alreadyGone', id: target.id };
    await source.deleteReminder(target.id);
    return { action: 'deleted', reminder: summaryOf(found, lists) };
  }
  if (!found)
    throw new ToolError(
      'not_found',
      `no reminder on this Mac has id ${target.id}, so nothing changed. Read the reminders again for its id.`,
    );
  return {
    action: 'updated',
    reminder: summaryOf(await source.updateReminder(target.id, stored(changes)), lists),
  };
}
