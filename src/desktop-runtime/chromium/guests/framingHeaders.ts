import type { HeaderEntry } from '../browser/protocol.ts';

const ANCESTORS = /(?<=^|[;,])\s*frame-ancestors\b[^;,]*/gi;
const isNamed = ({ name }: HeaderEntry, ...names: string[]) => names.includes(name.toLowerCase());

/** The headers of a page that refuses to stand in a frame, without that refusal. Null for one that doesn't refuse. */
export function withoutFramingRefusal(headers: readonly HeaderEntry[]): HeaderEntry[] | null {
  const isPolicy = (header: HeaderEntry) => isNamed(header, 'content-security-policy');
  const refuses = (header: HeaderEntry) =>
    isNamed(header, 'x-frame-options') || (isPolicy(header) && header.value.search(ANCESTORS) >= 0);
  if (!headers.some(refuses)) return null;
  return (
    headers
      // The browser hands over the body unpacked.
      .filter((header) => !isNamed(header, 'x-frame-options', 'content-encoding', 'content-length'))
      .map((header) =>
        isPolicy(header) ? { ...header, value: header.value.replace(ANCESTORS, '') } : header,
      )
  );
}
