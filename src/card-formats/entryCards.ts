import { isUnknownRecord } from '../foundation/validate/records.ts';
import { type CardList, readCardList } from './cardList.ts';

interface AnyEntry {
  kind?: unknown;
  message?: unknown;
}

const textMessageOf = ({ kind, message }: AnyEntry) =>
  kind === 'send-message' && isUnknownRecord(message) && message.type === 'text' ? message : undefined;

const listsRead = new WeakMap<object, CardList | undefined>();

/**
 * The one way to a message's cards: an entry from disk may hold them unchecked. They are read once, and the
 * same objects come back each time.
 */
export function cardListOf(entry: AnyEntry): CardList | undefined {
  const cards = textMessageOf(entry)?.cards;
  if (!isUnknownRecord(cards)) return undefined;
  if (!listsRead.has(cards)) listsRead.set(cards, readCardList(cards).list);
  return listsRead.get(cards);
}

/**
 * Gives the entry with its cards in normal form, or without them if they can't be read. Any other entry comes back as
 * it is.
 */
export function withReadCards<Entry extends AnyEntry>(entry: Entry): Entry {
  const message = textMessageOf(entry);
  if (message?.cards === undefined) return entry;
  const { cards, ...prose } = message;
  const { list } = readCardList(cards);
  if (list) listsRead.set(list, list);
  return { ...entry, message: list ? { ...prose, cards: list } : prose };
}
