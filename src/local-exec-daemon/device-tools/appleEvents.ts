import { anyValue, flag, nonEmptyText, number, text } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional, rpcRecord } from '../../foundation/validate/rpcValidator.ts';
import type { Companion } from './companion.ts';
import { invalidInput } from './toolError.ts';
import { TOOL } from './toolIds.ts';
import { checkedInput } from './toolInput.ts';

const RUN = 'apple-events/run';
const MAX_CHARS = 20_000;

const someId = rpcOptional(nonEmptyText);
const someText = rpcOptional(text);
const someNumber = rpcOptional(number);
const addresses = rpcOptional(rpcArray(text));
const anyRecord = rpcRecord(anyValue);

const SHAPES = {
  readNotes: rpcObject({ id: someId, query: someText, folder: someText, limit: someNumber }),
  writeNotes: rpcObject({
    id: someId,
    currentTitle: someText,
    title: someText,
    body: someText,
    folder: someText,
  }),
  readMail: rpcObject({
    id: someId,
    query: someText,
    mailbox: someText,
    unreadOnly: rpcOptional(flag),
    days: someNumber,
    limit: someNumber,
  }),
  draftMail: rpcObject({
    replyToId: someId,
    to: addresses,
    cc: addresses,
    subject: someText,
    body: someText,
  }),
};

/** Notes and Mail. The companion has fixed scripts, and takes what a Bot wrote only as their arguments. */
export async function runAppleEventsTool(
  toolId: string,
  input: unknown,
  companion: Companion,
): Promise<object | undefined> {
  const read = (app: string, op: string, args: object) => companion.read(RUN, { app, op, args }, anyRecord);
  const write = (app: string, op: string, args: object) => companion.write(RUN, { app, op, args }, anyRecord);

  switch (toolId) {
    case TOOL.readNotes: {
      const { id, ...search } = checkedInput(toolId, SHAPES.readNotes, input);
      return id ? read('notes', 'get', { id, maxChars: MAX_CHARS }) : read('notes', 'search', search);
    }
    case TOOL.writeNotes: {
      const { id, currentTitle, title, body, folder } = checkedInput(toolId, SHAPES.writeNotes, input);
      if (!body) throw invalidInput(toolId, 'body is required');
      if (id) {
        if (currentTitle === undefined) throw invalidInput(toolId, 'currentTitle is required with id');
        return { action: 'appended', note: await write('notes', 'append', { id, currentTitle, body }) };
      }
      if (!title?.trim()) throw invalidInput(toolId, 'a new note needs a title');
      return { action: 'created', note: await write('notes', 'create', { title, body, folder }) };
    }
    case TOOL.readMail: {
      const { id, unreadOnly, ...search } = checkedInput(toolId, SHAPES.readMail, input);
      return id
        ? read('mail', 'get', { id, maxChars: MAX_CHARS })
        : read('mail', 'search', { ...search, ...(unreadOnly && { unreadOnly }) });
    }
    case TOOL.draftMail: {
      const { subject, ...draft } = checkedInput(toolId, SHAPES.draftMail, input);
      if (!draft.body) throw invalidInput(toolId, 'body is required');
      if (!draft.replyToId && !draft.to?.length) throw invalidInput(toolId, 'a new email needs to');
      return write('mail', 'draft', draft.replyToId ? draft : { ...draft, subject });
    }
    default:
      return undefined;
  }
}
