import { replaceRanges, type TextRange } from './codeRanges.ts';
import { ADDRESS_END } from '../model/links/addressesInText.ts';
import { looksLikeWebAddress } from '../model/links/webAddress.ts';
import type { Placeholders } from './placeholders.ts';

// No part of these patterns reads past the place where the next match could begin, so a scan stays linear.
const LINK = /(!?)\[([^[\]]*)\]\(([^()]*(?:\([^()]*\)[^()]*)*)\)/g;
const CUT_LINK = /!?\[([^[\]]*)\]\([^()]*…$/;
const ADDRESS = new RegExp(
  `<((?:https?://|mailto:)[^\\s<>]+)>|\\b((?:https?://|(?<![@.\\/\\-])www\\.)[^\\s<>*${ADDRESS_END.source}]+)`,
  'giv',
);
const LINE_END = /[\s.,;:!?)*_~]*$/y;
const WORD_CHARACTER = /[\p{L}\p{N}]/u;

/** What is left of a link to a web address. `address-at-line-end` drops the label of a link that ends its line. */
export type LinkForm = 'label' | 'label-and-address' | 'address-at-line-end';

export interface InlineRewrite {
  placeholders: Placeholders;
  droppedUrls: string[];
  addressLabel?: ((address: string) => string) | undefined;
}

export function plainLineOf(
  line: string,
  form: LinkForm,
  { placeholders, droppedUrls, addressLabel }: InlineRewrite,
): string {
  const { protect, restore } = placeholders;
  const shownAddress = (written: string) => {
    if (!addressLabel) return protect(written);
    const [address, rest = ''] = written.split(/([.,:;!?'"”’)\]]+)$/, 2);
    return protect(addressLabel(address ?? '') + rest);
  };
  const rewriteLinks = (text: string) =>
    text.replace(LINK, (link, image: string, label: string, target: string, offset: number) => {
      const address = addressOf(restore(target));
      const isOwnLabel = bareAddress(restore(label)) === bareAddress(address);
      if (image || form === 'label' || !/^https?:\/\/./i.test(address)) {
        if (address && !isOwnLabel) droppedUrls.push(address);
        // A label that looks like another address is replaced by the real one.
        const isAddress = isOwnLabel || looksLikeWebAddress(restore(label));
        return isAddress && !image && addressLabel ? shownAddress(address) : label;
      }
      LINE_END.lastIndex = offset + link.length;
      const dropsLabel = !label || isOwnLabel || (form === 'address-at-line-end' && LINE_END.test(text));
      return dropsLabel ? protect(address) : `${label} ${protect(address)}`;
    });
  // Twice, since a link's label may be an image.
  const withoutLinks = rewriteLinks(rewriteLinks(line))
    .replace(CUT_LINK, '$1…')
    .replace(ADDRESS, (written, bracketed: string | undefined) => shownAddress(bracketed ?? written));
  return withoutEmphasis(withoutLinks);
}

/** The link's address, without its angle brackets and the title that may follow it. */
function addressOf(target: string): string {
  const [, bracketed, bare] = /^\s*(?:<([^<>]*)>|(\S*))/.exec(target) ?? [];
  return bracketed ?? bare ?? '';
}

const bareAddress = (text: string) => text.trim().replace(/^https?:\/\/|\/$/gi, '');

function withoutEmphasis(line: string): string {
  const open = new Map<string, TextRange>();
  const marks: TextRange[] = [];
  for (const { index, 0: run } of line.matchAll(/\*+|_+|~~+/g)) {
    const mark = { start: index, end: index + run.length };
    const [before, after] = [line[mark.start - 1] ?? ' ', line[mark.end] ?? ' '];
    // As in "24*60*60".
    if (run === '*' && /^\d\d$/.test(before + after)) continue;
    // An underscore inside a word belongs to a name.
    const joinsWord = (neighbour: string) => run[0] === '_' && WORD_CHARACTER.test(neighbour);
    const opener = open.get(run);
    if (opener && before.trim() && !joinsWord(after)) {
      marks.push(opener, mark);
      open.delete(run);
    } else if (after.trim() && !joinsWord(before)) open.set(run, mark);
  }
  return replaceRanges(line, marks, () => '');
}
