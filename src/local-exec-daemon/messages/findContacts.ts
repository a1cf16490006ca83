import { readReply } from '../../foundation/mac-helper/helperErrors.ts';
import type { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';
import { text } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { normalizePhone } from './phoneNumbers.ts';

const MAX_CONTACTS = 20;

const texts = rpcOptional(rpcArray(text));
const contactsReply = rpcObject({
  contacts: rpcArray(rpcObject({ name: text, phones: texts, emails: texts })),
});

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
