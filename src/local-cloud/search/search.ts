import { extname } from 'node:path';
import type { MediaMatch, MessageMatch, SearchPage } from '../../contracts/coordinator/searchResults.ts';
import { markdownToPlainText } from '../../foundation/plain-text/plainText.ts';
import { foldText, searchWords } from '../../foundation/searchWords.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { textOf } from '../serving/loopback.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import type { Entry } from '../world/transcript.ts';

interface Search {
  query: string;
  limit?: number | undefined;
  continuation?: string | undefined;
}

const DEFAULT_LIMIT = 30;
const SNIPPET_WORDS = { before: 4, inAll: 24 };

export function searchMessages(
  account: CloudAccount,
  bots: readonly Bot[],
  search: Search,
): SearchPage<MessageMatch> {
  const words = searchWords(search.query);
  return pageOf(account, bots, search, (entry) => {
    const said = saidIn(entry);
    if (!holdsAll(said, words)) return null;
    return { role: entry.role === 'user' ? 'user' : 'assistant', snippet: snippetOf(said, words[0] ?? '') };
  });
}

export function searchFiles(
  account: CloudAccount,
  bots: readonly Bot[],
  search: Search,
): SearchPage<MediaMatch> {
  const words = searchWords(search.query);
  return pageOf(account, bots, search, (entry) => {
    const { file_name, width, height } = isUnknownRecord(entry.message) ? entry.message : entry;
    const fileName = textOf(file_name);
    if (!holdsAll(fileName, words)) return null;
    const ext = extname(fileName).slice(1).toLowerCase();
    const kind = /^(?:png|jpe?g|gif|webp)$/.test(ext) ? 'image' : 'file';
    return { fileName, ext, mime: null, kind, width: sizeOf(width), height: sizeOf(height) };
  });
}

/** Newest first. The continuation counts the matches that have been given. */
function pageOf<Found>(
  account: CloudAccount,
  bots: readonly Bot[],
  { limit, continuation }: Search,
  find: (entry: Entry) => Found | null,
) {
  const all = bots
    .flatMap(({ id: agentId }) =>
      account.transcript(agentId, '').record.rows.flatMap(({ entry }) => {
        const found = find(entry);
        return found ? [{ ...found, agentId, entryId: entry.id, timestampMs: entry.timestampMs }] : [];
      }),
    )
    .sort((a, b) => b.timestampMs - a.timestampMs);
  const start = Number(continuation) || 0;
  const end = start + (limit || DEFAULT_LIMIT);
  const isComplete = end >= all.length;
  return {
    matches: all.slice(start, end),
    coverage: { isComplete, continuation: isComplete ? null : String(end) },
  };
}

/** Leaves out what Bots say to each other, which has no row of its own to go to. */
export function saidIn({ kind, content, message, toAgent, fromAgent }: Entry): string {
  if (kind === 'message') return toAgent || fromAgent ? '' : textOf(content);
  return kind === 'send-message' && isUnknownRecord(message) && message.type === 'text'
    ? textOf(message.content)
    : '';
}

function holdsAll(text: string, words: readonly string[]): boolean {
  const folded = foldText(text);
  return words.length > 0 && words.every((word) => folded.includes(word));
}

/** Links in the snippet keep their addresses, which the app lists too. */
function snippetOf(markdown: string, word: string): string {
  const pieces = markdownToPlainText(markdown, Infinity, 'lines').text.split(/\s+/).filter(Boolean);
  const start = Math.max(
    0,
    pieces.findIndex((piece) => foldText(piece).includes(word)) - SNIPPET_WORDS.before,
  );
  const end = start + SNIPPET_WORDS.inAll;
  return `${start > 0 ? '… ' : ''}${pieces.slice(start, end).join(' ')}${end < pieces.length ? ' …' : ''}`;
}

const sizeOf = (value: unknown) => (typeof value === 'number' ? value : null);
