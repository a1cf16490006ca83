import { number, text } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import type { Companion } from './companion.ts';
import { invalidInput } from './toolError.ts';
import { TOOL } from './toolIds.ts';
import { fieldsOf, limitOf } from './toolInput.ts';

const SEARCH_LIMIT = 20;
const MAX_LIMIT = 200;

const texts = rpcOptional(rpcArray(text));
const contact = rpcObject({ name: text, organization: rpcOptional(text), phones: texts, emails: texts });
const contactsReply = rpcObject({ total: number, contacts: rpcArray(contact) });

/** Searches by name, or else lists a page. */
export async function readContacts({ read }: Companion, input: unknown): Promise<object> {
  const { query, limit, ...given } = fieldsOf(input);
  if (query === undefined) {
    const offset = Number.isFinite(given.offset) ? Math.max(0, Math.floor(Number(given.offset))) : 0;
    const page = await read(
      'contacts/list',
      { offset, limit: limitOf(limit, MAX_LIMIT, MAX_LIMIT) },
      contactsReply,
    );
    const nextOffset = offset + page.contacts.length;
    return { ...page, ...(nextOffset < page.total ? { truncated: true, nextOffset } : { truncated: false }) };
  }
  if (typeof query !== 'string' || query.trim() === '')
    throw invalidInput(TOOL.contacts, 'query must be a name');
  const found = await read(
    'contacts/search',
    { query: query.trim(), limit: limitOf(limit, SEARCH_LIMIT, MAX_LIMIT) },
    contactsReply,
  );
  return { ...found, truncated: found.total > found.contacts.length };
}
