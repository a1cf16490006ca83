import { ADDRESS_END } from '../../../foundation/model/links/addressesInText.ts';
import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';

// What a line of markdown shows, near enough to measure it, and without the parser.

const LINK_MARK = '\ufffc';
const LINKS = new RegExp(
  `!?\\[([^\\[\\]]{0,500})\\]\\([^\\(\\)]{0,2000}\\)|<?(https?://[^\\s<>${ADDRESS_END.source}]{1,2000})>?`,
  'gv',
);
const MARKUP = /\\([!-/:-@[-`{-~])|\*{1,3}(?!\s)|(?<!\s)\*{1,3}|\b_{1,3}|_{1,3}\b|~~|`+|<\/?[a-z]{1,6}>/g;

function shownText(line: string, mark: string): string {
  return line
    .replaceAll(LINK_MARK, '')
    .replace(LINKS, (_, label?: string, address = '') => mark + (label ?? shortWebAddress(address)) + mark)
    .replace(MARKUP, '$1');
}

export const plainLine = (line: string): string => shownText(line, '');

/** The plain line with U+FFFC around the text of each link. Null for a line without links. */
export function linkMarkedLine(line: string): string | null {
  if (!line.includes('](') && !line.includes('://')) return null;
  const marked = shownText(line, LINK_MARK);
  return marked.includes(LINK_MARK) ? marked : null;
}
