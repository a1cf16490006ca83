import { listStylesOf } from '../../../../../foundation/model/bots/listStyles.ts';
import type { Texts } from '../../../../../foundation/messages/texts.ts';
import { text } from './messages.ts';

/** A call of a connector's tool, as it was recorded. */
export interface ConnectorCall {
  id: string;
  connector: string;
  tool: string;
  args?: Readonly<Record<string, unknown>>;
}

export interface ConnectorCallSummary extends Omit<ConnectorCall, 'args'> {
  /** What was looked for. */
  query: string | null;
  args: { key: string; label: string; value: unknown }[];
}

/** The names under which tools take a search query. The first one that says something counts. */
const QUERY_NAMES = ['query', 'q', 'search', 'search_query', 'searchQuery', 'keywords', 'question'];

const isBlank = (value: unknown) =>
  value === null || value === undefined || (typeof value === 'string' && value.trim() === '');

/** "page_size" and "pageSize" become "Page size". */
function labelOf(name: string): string {
  const words = name
    .replace(/(\p{Ll}|\d)(\p{Lu})/gu, '$1 $2')
    .split(/[\s_.-]+/u)
    .filter(Boolean)
    // A word all in capitals is an abbreviation.
    .map((word) => (/^\p{Lu}{2,}$/u.test(word) ? word : word.toLowerCase()))
    .join(' ');
  return words.charAt(0).toUpperCase() + words.slice(1);
}

export function connectorCallSummaryOf({
  id,
  connector,
  tool,
  args = {},
}: ConnectorCall): ConnectorCallSummary {
  const queryName = QUERY_NAMES.find((name) => typeof args[name] === 'string' && !isBlank(args[name]));
  return {
    id,
    connector,
    tool,
    query: queryName === undefined ? null : String(args[queryName]),
    args: Object.entries(args)
      .filter(([key, value]) => key !== queryName && !isBlank(value))
      .map(([key, value]) => ({ key, label: labelOf(key), value })),
  };
}

const isPlain = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value);

/** An argument in words, or else as JSON. */
export function argumentText(value: unknown, { say, locale }: Pick<Texts, 'say' | 'locale'>): string {
  if (typeof value === 'string') return value;
  if (typeof value === 'number') return value.toLocaleString(locale);
  if (typeof value === 'boolean') return say(value ? text.yes : text.no);
  if (Array.isArray(value) && value.every(isPlain))
    return listStylesOf(locale).primary.join(value.map((item) => argumentText(item, { say, locale })));
  return JSON.stringify(value);
}
