import { clamp } from '../../foundation/clamp.ts';
import type { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';
import { createTaskQueue } from '../../foundation/tasks/taskQueue.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { MessagesTimings } from '../executor/executorResponse.ts';
import { MessageNotSentError, parseMessagesOp } from '../executor/messagesOps.ts';
import { fetchAttachment } from './attachments.ts';
import type { MessagesDatabase } from './database.ts';
import { findContacts } from './findContacts.ts';
import type { Item } from './items.ts';
import { checkedOp, OP_SHAPES } from './opShapes.ts';
import { withPeople } from './people.ts';
import { sendMessage } from './sendMessage.ts';
import { readDatabaseIn } from './snapshot.ts';

const PAGE = { usual: 50, most: 200 };
const EXPIRED = 'messages_op_expired';

export interface OpContext {
  maxFileBytes: number;
  expiresAtMs: number;
  timings: MessagesTimings;
}

/** A snapshot is as large as the user's history, so there is one at a time. Sends don't wait here. */
const databaseTurns = createTaskQueue();

function pageOf<T>(all: Iterable<T>, limit = PAGE.usual): { page: T[]; truncated?: 'limit' } {
  const size = clamp(Math.floor(limit), 1, PAGE.most);
  const page = Iterator.from(all)
    .take(size + 1)
    .toArray();
  return page.length > size ? { page: page.slice(0, size), truncated: 'limit' } : { page };
}

const handlesOf = (item: Item) => [
  item.handle,
  ...(item.kind === 'message'
    ? [...item.body.runs.map(({ mention }) => mention), ...item.tapbacks.map(({ handle }) => handle)]
    : []),
];

async function runOp(
  helper: MacMessagesHelperClient,
  record: Record<string, unknown>,
  context: OpContext,
): Promise<object> {
  const hasExpired = () => Date.now() >= context.expiresAtMs;
  const read = <T>(query: (database: MessagesDatabase) => T) =>
    databaseTurns.run(async () => {
      if (hasExpired()) throw new Error(EXPIRED);
      return readDatabaseIn((await helper.snapshotMessagesDb()).dir, query, context.timings);
    });
  const readItems = async (query: (database: MessagesDatabase) => Iterable<Item>, limit?: number) => {
    const { page: items, truncated } = await read((database) => pageOf(query(database), limit));
    const paging = truncated && { truncated, nextBefore: items.at(-1)?.guid };
    return withPeople(helper, { items, ...paging }, items.flatMap(handlesOf));
  };

  const op = parseMessagesOp({ ...record, kind: String(record.kind) });
  switch (op.kind) {
    case 'find-chats': {
      const { limit, ...wanted } = checkedOp(OP_SHAPES.findChats, op);
      const { page: chats, ...paging } = pageOf(await read((database) => database.findChats(wanted)), limit);
      return withPeople(
        helper,
        { chats, ...paging },
        chats.flatMap(({ handles }) => handles),
      );
    }
    case 'items': {
      const { chatGuid, before, limit } = checkedOp(OP_SHAPES.items, op);
      return readItems((database) => database.items(chatGuid, before), limit);
    }
    case 'search': {
      const { needle, before, limit } = checkedOp(OP_SHAPES.search, op);
      return readItems((database) => database.search(needle, before), limit);
    }
    case 'activity': {
      const window = checkedOp(OP_SHAPES.activity, op);
      const items = await read((database) => database.activity(window));
      return withPeople(
        helper,
        { items },
        items.flatMap(({ handles }) => handles),
      );
    }
    case 'send': {
      if (hasExpired()) throw new MessageNotSentError(EXPIRED);
      const outcome = await sendMessage(helper, op);
      if (outcome.kind !== 'sent') throw new Error('send_not_confirmed');
      return outcome;
    }
    case 'check-permissions': {
      const { prompted: _prompted, ...permissions } = await helper.checkPermissions();
      return permissions;
    }
    case 'fetch-attachment': {
      const { messageGuid, attachmentGuid } = checkedOp(OP_SHAPES.fetchAttachment, op);
      const attachment = await read((database) => database.attachment(messageGuid, attachmentGuid));
      return fetchAttachment(helper, attachment, context.maxFileBytes);
    }
    case 'find-contacts':
      return findContacts(helper, checkedOp(OP_SHAPES.findContacts, op).query);
  }
}

export async function dispatchMessagesOp(
  helper: MacMessagesHelperClient,
  op: unknown,
  context: OpContext,
): Promise<object> {
  if (!isUnknownRecord(op)) throw new Error('unknown_messages_op');
  return { ...(await runOp(helper, op, context)), kind: op.kind };
}
