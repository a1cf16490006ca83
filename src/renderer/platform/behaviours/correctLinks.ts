import { combineTransactionSteps, getChangedRanges, getMarkRange } from '@tiptap/core';
import { isHistoryTransaction } from '@tiptap/pm/history';
import type { Mark, Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { addressWrittenAs } from '../../../foundation/model/links/webAddress.ts';

interface Link {
  from: number;
  words: string;
  mark: Mark;
}

/** Stands for a picture or a line break. */
const LEAF = '\ufffc';

/**
 * Text that is typed right before a link, or behind it from a dot or slash on, isn't part of the link, but may belong
 * to the address.
 */
const BEFORE = /[\p{LC}\p{N}_.+-]*$/u;
const BEHIND = /^[\p{LC}\p{N}_.~:/?#@&=%+-]*[\p{LC}\p{N}_/]/u;

/** The link at this place, or earlier in the same word, with all that belongs to its address. */
function linkAt(doc: Node, at: number): Link | null {
  const type = doc.type.schema.marks.link;
  if (!type) return null;
  const textOf = (node: Node | null) => (node && !type.isInSet(node.marks) && node.text) || '';
  const rangeAt = (place: number) => getMarkRange(doc.resolve(place), type);
  const begun = textOf(doc.resolve(at).nodeBefore).split(/\s/).at(-1)!;
  const range = rangeAt(at) ?? rangeAt(at - begun.length);
  const mark = range && type.isInSet(doc.nodeAt(range.from)?.marks ?? []);
  if (!mark) return null;
  const { from, to } = range;
  const link = { from, words: doc.textBetween(from, to, undefined, LEAF), mark };
  const address = addressWrittenAs(link.words);
  // The words are an address, but only as the name of a link that leads elsewhere.
  if (address !== null && address !== mark.attrs.href) return link;
  const before = at === from ? BEFORE.exec(textOf(doc.resolve(from).nodeBefore))![0] : '';
  const behind = at >= to ? (BEHIND.exec(textOf(doc.resolve(to).nodeAfter))?.[0] ?? '') : '';
  const words = before + link.words + behind;
  return addressWrittenAs(words) === null ? link : { from: from - before.length, words, mark };
}

/**
 * The editor's library turns each typed address into a link, but doesn't change where it leads when the address is
 * corrected. So this makes a link whose words are an address lead there. Once other words replace the address, the link
 * is removed, unless links can have names here.
 */
export const correctLinks = ({ canBeNamed }: { canBeNamed: boolean }) =>
  new Plugin({
    appendTransaction(transactions, before, { doc, tr }) {
      // Text by others, stored text and undone changes stay as they are.
      const isWritten = !transactions.some(
        (one) => one.getMeta('preventUpdate') || isHistoryTransaction(one),
      );
      if (!isWritten || before.doc.eq(doc)) return null;
      const changes = getChangedRanges(combineTransactionSteps(before.doc, [...transactions]));
      for (const { oldRange, newRange } of changes) {
        const earlier = [oldRange.from, oldRange.to].map((at) => linkAt(before.doc, at));
        const isTyped = doc.textBetween(newRange.from, newRange.to, ' ', LEAF).trim() !== '';
        for (const at of new Set([newRange.from, newRange.to])) {
          const link = linkAt(doc, at);
          const was = earlier.find((one) => link && one?.mark.eq(link.mark));
          if (!link || !was || was.words === link.words) continue;
          const { from, words, mark } = link;
          const address = addressWrittenAs(was.words);
          if (address === null && addressWrittenAs(words) === null) continue;
          const addresses = [...words.matchAll(/\S+/g)].filter(([word]) => addressWrittenAs(word) !== null);
          // Splitting an address, or deleting its end, isn't meant to give the link a name.
          const isNamed = isTyped || (newRange.from === newRange.to && !was.words.startsWith(words));
          if (addresses.length === 0 && canBeNamed && isNamed) continue;
          tr.removeMark(from, from + words.length, mark.type);
          for (const { 0: word, index } of addresses) {
            const href = addressWrittenAs(word);
            const next = href === address ? mark : mark.type.create({ ...mark.attrs, href });
            tr.addMark(from + index, from + index + word.length, next);
          }
        }
      }
      return tr.docChanged ? tr : null;
    },
  });
