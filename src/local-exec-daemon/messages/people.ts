import { readReply } from '../../foundation/mac-helper/helperErrors.ts';
import type { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';
import { text } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { normalizePhone } from './phoneNumbers.ts';

const MAX_RESOLVED_HANDLES = 200;
const MAX_CONTACTS = 20;

const texts = rpcOptional(rpcArray(text));
const contactsReply = rpcObject({
  contacts: rpcArray(rpcObject({ name: text, phones: texts, emails: texts })),
});

/** Adds who the handles belong to. Without access to Contacts, the result is still worth having. */
export async function withPeople(
  helper: MacMessagesHelperClient,
  result: object,
  named: readonly (string | undefined)[],
): Promise<object> {
  const handles = [...new Set(named.flatMap((handle) => handle || []))].slice(0, MAX_RESOLVED_HANDLES);
  const people = handles.length > 0 ? await helper.resolveHandles(handles).catch(() => []) : [];
  return people.length > 0 ? { ...result, people } : result;
}

/** A phone number has a `handle` to write to only when it can be read in exactly one way. */
export async function findContacts(helper: MacMessagesHelperClient, query: string): Promise<object> {
  const found = await helper.findContacts(query, MAX_CONTACTS);
  const contacts = readReply(contactsReply, found).contacts.map(({ name, phones = [], emails = [] }) => ({
    name,
    phones: phones.map((number) => ({ number, handle: normalizePhone(number, found.region) })),
    emails,
  }));
  return { ...found, contacts, ...(found.total > contacts.length && { truncated: 'limit' }) };
}
