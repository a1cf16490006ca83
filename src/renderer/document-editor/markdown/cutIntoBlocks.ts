import type { marked, Token } from 'marked';
import { splitMarkdownSegments } from './segments.ts';

export interface BlockText {
  text: string;
  /** Nothing of it is shown, as with a comment or the target of a link. */
  isHidden: boolean;
}

const COMMENTS_ONLY = /^\s*(?:<!--[\s\S]*?-->\s*)+$/;
const ONE_BLOCK = { firstSegmentChars: 1, minSegmentChars: 1, maxSegmentChars: 1 };

const isHidden = ({ type, raw }: Token) =>
  type === 'space' || type === 'def' || (type === 'html' && COMMENTS_ONLY.test(raw));

/** Joined, the blocks give the text. What is inside of each is read elsewhere. */
export function cutIntoBlocks({ Lexer, defaults }: Pick<typeof marked, 'Lexer' | 'defaults'>, text: string) {
  const blocks: BlockText[] = [];
  let at = 0;
  while (at < text.length) {
    for (const token of new Lexer(defaults).blockTokens(text.slice(at))) {
      // The lexer rewrites some quotations, and leaves out the second of two equal link targets.
      if (!text.startsWith(token.raw, at)) break;
      blocks.push({ text: token.raw, isHidden: isHidden(token) });
      at += token.raw.length;
    }
    if (at === text.length) break;
    const [next = ''] = splitMarkdownSegments(text.slice(at), ONE_BLOCK);
    blocks.push({ text: text.slice(at, at + next.length + 1), isHidden: false });
    at += next.length + 1;
  }
  return blocks;
}
