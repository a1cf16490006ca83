import { combineTransactionSteps, getChangedRanges, getMarkRange } from '@tiptap/core';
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

function linkAt(doc: Node, at: number): Link | null {
  const type = doc.type.schema.marks.link;
  const $at = doc.resolve(at);
  const range = type && getMarkRange($at, type);
  const mark = range && type.isInSet(doc.nodeAt(range.from)?.marks ?? []);
  if (!mark) return null;
  const words = doc.textBetween(range.from, range.to, undefined, LEAF);
  // Whoever adds the first letter of an address writes it before the link.
  const added = /[\p{L}\p{N}._+-]*$/u.exec(doc.textBetween($at.start(), range.from, undefined, LEAF))![0];
  return addressWrittenAs(added + words) === null
    ? { from: range.from, words, mark }
    : { from: range.from - added.length, words: added + words, mark };
}

/**
 * The editor's library makes a link of each address that is typed, and leaves it leading there when the address is
 * corrected. So a link whose words are an address leads to that. Once other words stand in the place of the address, the
 * link goes, unless links can have names here.
 */
export const correctLinks = ({ canBeNamed }: { canBeNamed: boolean }) =>
  new Plugin({
    appendTransaction(transactions, before, { doc, tr }) {
      // What others have written, or has been stored, comes in as it is.
      if (transactions.some((one) => one.getMeta('preventUpdate')) || before.doc.eq(doc)) return null;
      const changes = getChangedRanges(combineTransactionSteps(before.doc, [...transactions]));
      for (const { oldRange, newRange } of changes) {
        const earlier = [oldRange.from, oldRange.to].map((at) => linkAt(before.doc, at));
        for (const at of new Set([newRange.from, newRange.to])) {
          const link = linkAt(doc, at);
          const was = earlier.find((one) => link && one?.mark.eq(link.mark));
          if (!link || !was || was.words === link.words) continue;
          const { from, words, mark } = link;
          if ([was.words, words].every((text) => addressWrittenAs(text) === null)) continue;
          const addresses = [...words.matchAll(/\S+/g)].filter(([word]) => addressWrittenAs(word) !== null);
          // A blank parts the address from a word beside it, and is no name.
          const isParted = words.replace(/\s/g, '') === was.words;
          if (addresses.length === 0 && canBeNamed && !isParted) continue;
          tr.removeMark(from, from + words.length, mark.type);
          for (const { 0: word, index } of addresses) {
            const href = addressWrittenAs(word);
            const next = mark.type.create({ ...mark.attrs, href });
            tr.addMark(from + index, from + index + word.length, next);
          }
        }
      }
      return tr.docChanged ? tr : null;
    },
  });
