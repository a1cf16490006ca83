import type { List } from 'mdast';

/** An answer such as "42." is a number, not an empty list. Its text, or null for a real list. */
export function lonelyOrderedMarker(list: List, source: string): string | null {
  const [item, ...others] = list.children;
  if (!list.ordered || !item || others.length > 0 || item.children.length > 0) return null;
  const written = item.position && source.slice(item.position.start.offset, item.position.end.offset).trim();
  return written && /^\d{1,9}[.)]$/.test(written) ? written : `${list.start ?? 1}.`;
}
