import type { Statement } from '../../source/statements.ts';

/** A call with its opening brace, if any; a closing brace; or the rest of a line. */
export const STATEMENT = /\w+[ \t]*\((?:"[^"]*"|[^")])*\)[ \t]*\{?|\}|[^\n]+/g;

export interface Call {
  name: string;
  opensBlock: boolean;
  /** By its place, or by its name as in `$descr="…"`. Empty when it is left out. */
  argument(place: number, name?: string): string;
}

export function readCall({ text, error }: Statement): Call {
  const [, name, inner = '', brace] = /^(\w+)\s*\((.*)\)\s*(\{?)$/s.exec(text) ?? [];
  if (!name) throw error('Expecting a call');
  const placed: string[] = [];
  const named = new Map<string, string>();
  for (const [, written = ''] of inner.matchAll(/(?:^|,)((?:"[^"]*"|[^",])*)/g)) {
    const [, key, value = ''] = /^\s*(?:\$(\w+)\s*=)?\s*(.*?)\s*$/s.exec(written) ?? [];
    const plain = value.replace(/^"(.*)"$/s, '$1');
    if (key) named.set(key, plain);
    else placed.push(plain);
  }
  return {
    name,
    opensBlock: brace === '{',
    argument: (place, key = '') => named.get(key) ?? placed[place] ?? '',
  };
}
