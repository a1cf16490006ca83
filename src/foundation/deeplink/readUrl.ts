import { isKeyOf } from '../validate/records.ts';
import type { RpcFields } from '../validate/rpcValidator.ts';
import { classifyRouteParam } from './routeParam.ts';

export type ParseReason =
  | 'not-a-string'
  | 'empty'
  | 'over-length'
  | 'non-printable'
  | 'fragment'
  | 'backslash'
  | 'percent-encoding'
  | 'path-encoding'
  | 'dot-segment'
  | 'scheme'
  | 'unparseable'
  | 'userinfo'
  | 'port'
  | 'authority'
  | 'path'
  | 'query-key'
  | 'query-duplicate'
  | 'query-value'
  | 'param-invalid'
  | 'query-missing';

export interface UrlRules {
  authority: string;
  schemes: readonly string[];
  maxUrlLength: number;
}

/** Reads the parts before the route. The first rule that the text breaks is the reason to refuse it. */
export function readUrl(rules: UrlRules, text: unknown): URL | ParseReason {
  if (typeof text !== 'string') return 'not-a-string';
  const fault = textFault(rules, text);
  if (fault) return fault;
  const url = URL.parse(text);
  if (!url) return 'unparseable';
  if (url.username || url.password) return 'userinfo';
  if (url.port) return 'port';
  return url.hostname === rules.authority ? url : 'authority';
}

/** The platform's parser mends what is refused here, and each mend would be a second spelling of a link. */
function textFault({ schemes, maxUrlLength }: UrlRules, text: string): ParseReason | null {
  const [beforeQuery = ''] = text.split('?', 1);
  if (text === '') return 'empty';
  if (text.length > maxUrlLength) return 'over-length';
  if (!/^[!-~]+$/.test(text)) return 'non-printable';
  if (text.includes('#')) return 'fragment';
  if (text.includes('\\')) return 'backslash';
  if (/%(?![0-9a-f]{2})/i.test(text)) return 'percent-encoding';
  if (beforeQuery.includes('%')) return 'path-encoding';
  if (/\/\.\.?(?:\/|$)/.test(beforeQuery)) return 'dot-segment';
  return hasSchemeOf(schemes, text) ? null : 'scheme';
}

export const hasSchemeOf = (schemes: readonly string[], text: string): boolean =>
  schemes.some((scheme) => text.toLowerCase().startsWith(`${scheme}:`));

export function readQuery(
  query: URLSearchParams,
  params: RpcFields,
): ReadonlyMap<string, string> | ParseReason {
  const values = new Map<string, string>();
  for (const [name, value] of query) {
    const validator = isKeyOf(params, name) ? params[name] : undefined;
    if (!validator) return 'query-key';
    if (values.has(name)) return 'query-duplicate';
    const found = classifyRouteParam(validator, value);
    if (found === 'empty' || found === 'control') return 'query-value';
    if (found !== 'ok') return 'param-invalid';
    values.set(name, value);
  }
  const isComplete = Object.entries(params).every(([name, { optional }]) => optional || values.has(name));
  return isComplete ? values : 'query-missing';
}
