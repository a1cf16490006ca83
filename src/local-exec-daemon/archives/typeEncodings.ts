/** "i{point=ff}[2c]" is three encodings. */
export function splitEncodings(text: string): string[] {
  const encodings: string[] = [];
  let start = 0;
  let depth = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index);
    if ('[{('.includes(character)) depth++;
    else if (']})'.includes(character)) depth--;
    if (depth > 0) continue;
    encodings.push(text.slice(start, index + 1));
    start = index + 1;
    depth = 0;
  }
  return start < text.length ? [...encodings, text.slice(start)] : encodings;
}

export function parseArrayEncoding(encoding: string): { length: number; element: string } {
  if (!encoding.startsWith('['))
    throw new Error(`Missing opening bracket in array type encoding ${encoding}`);
  if (!encoding.endsWith(']')) throw new Error(`Missing closing bracket in array type encoding ${encoding}`);
  const digits = /^\[(\d+)/.exec(encoding)?.[1];
  if (!digits) throw new Error(`Missing length in array type encoding ${encoding}`);
  return { length: Number(digits), element: encoding.slice(1 + digits.length, -1) };
}

export function parseStructEncoding(encoding: string): { name: string | null; fields: string[] } {
  if (!encoding.startsWith('{')) throw new Error(`Missing opening brace in struct type encoding ${encoding}`);
  if (!encoding.endsWith('}')) throw new Error(`Missing closing brace in struct type encoding ${encoding}`);
  const inner = encoding.slice(1, -1);
  const name = /^([^{=]*)=/.exec(inner)?.[1] ?? null;
  return { name, fields: splitEncodings(name === null ? inner : inner.slice(name.length + 1)) };
}

export function encodingsMatch(first: string, second: string): boolean {
  if (first.startsWith('{') && second.startsWith('{')) {
    const [one, other] = [parseStructEncoding(first), parseStructEncoding(second)];
    return (one.name === '?' || one.name === other.name) && allEncodingsMatch(one.fields, other.fields);
  }
  if (first.startsWith('[') && second.startsWith('[')) {
    const [one, other] = [parseArrayEncoding(first), parseArrayEncoding(second)];
    return one.length === other.length && encodingsMatch(one.element, other.element);
  }
  return first === second;
}

export const allEncodingsMatch = (first: readonly string[], second: readonly string[]): boolean =>
  first.length === second.length &&
  first.every((encoding, index) => encodingsMatch(encoding, second[index] ?? ''));
