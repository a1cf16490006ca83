import type { Link, PhrasingContent } from 'mdast';
import { ADDRESS_END } from '../../../../foundation/model/links/addressesInText.ts';

/**
 * A comma or the like before a further address, or quotes and punctuation that the parser doesn't know. In Hebrew, a
 * hyphen joins the word for “to” to a mail address.
 */
const SEPARATOR = new RegExp(
  `^-+|[,;\\|](?=https?://|www\\.)|${ADDRESS_END.source}[^]*?(?=https?://|www\\.|$)|[‘’…]s?$`,
  'giv',
);

const spanLength = ({ position }: Link) =>
  position && (position.end.offset ?? 0) - (position.start.offset ?? 0);

/** The parser takes everything up to the next blank for one address; this gives each address its own link. */
export function splitBareUrlLink(link: Link): PhrasingContent[] {
  const [child, ...others] = link.children;
  if (child?.type !== 'text' || others.length > 0 || !link.url.endsWith(child.value)) return [link];
  const text = child.value;
  if ((spanLength(link) ?? text.length) !== text.length) return [link];

  const prefix = link.url.slice(0, -text.length);
  const nodes: PhrasingContent[] = [];
  const addLink = (offset: number, label: string) => {
    const start = link.position?.start;
    const movedBy = (by: number) =>
      start && { ...start, column: start.column + by, offset: (start.offset ?? 0) + by };
    const [from, to] = [movedBy(offset), movedBy(offset + label.length)];
    const scheme = /^https?:/i.test(label) ? '' : prefix || (offset > 0 ? 'http://' : '');
    nodes.push({
      ...link,
      url: scheme + label,
      children: [{ type: 'text', value: label }],
      position: from && to && { start: from, end: to },
    });
  };

  let offset = 0;
  for (const { 0: between, index } of text.matchAll(SEPARATOR)) {
    if (index > offset) addLink(offset, text.slice(offset, index));
    nodes.push({ type: 'text', value: between });
    offset = index + between.length;
  }
  if (offset === 0) return [link];
  if (offset < text.length) addLink(offset, text.slice(offset));
  return nodes;
}
