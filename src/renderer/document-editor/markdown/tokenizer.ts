import { decodeNamedCharacterReference } from 'decode-named-character-reference';
import {
  getDefaults,
  Lexer,
  type MarkedExtension,
  type MarkedOptions,
  type Token,
  Tokenizer,
  type TokenizerExtension,
  type Tokens,
} from 'marked';
import { ADDRESS_END } from '../../../foundation/model/links/addressesInText.ts';
import { superscriptText } from '../../platform/clipboard/raisedNumbers.ts';

type Extensions = NonNullable<MarkedOptions['extensions']>;

/** A token that means something only outside of emphasis and links. */
export type PlainInsideMarks = Token & { textInsideMarks?: boolean };

/**
 * The editor's library only knows these. It has to decode them last, since what they stand for could begin another
 * name.
 */
const DECODED_LATER = /^(?:amp|lt|gt|quot)$/i;

/** Replaces signs that are written by name, as in “&mdash;”. */
const withNamedSigns = (text: string) =>
  text.replace(/&([a-z][a-z\d]*);/gi, (written, name: string) =>
    DECODED_LATER.test(name) ? written : decodeNamedCharacterReference(name) || written,
  );

/**
 * The editor has no marks for these tags, and its library would take the markdown between two of them for plain text.
 */
const IDLE_TAG =
  /^<\/?(?:abbr|bdi|bdo|big|cite|dfn|font|ins|kbd|mark|nobr|q|samp|small|span|sub|sup|time|u|var)(?:\s[^>]*)?>$/i;

const isIdleTag = ({ type, raw }: Token) => type === 'html' && IDLE_TAG.test(raw);

const EAST_ASIAN =
  /[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}\p{scx=Hangul}\p{scx=Bopomofo}\uff01-\uff65]/u;
const SIGN_BESIDE_STARS = /(?<=([^\s*])\*+)(?![*_~])[\p{P}\p{S}]|(?![*_~])[\p{P}\p{S}](?=\*+([^\s*]))/gu;

/** As in “24*60*60”. */
const TIMES = /(?<=\d)\*(?=\d)/g;

/**
 * Chinese, Japanese and Korean have no spaces around what is emphasized, so a sign beside stars doesn't say whether
 * they open or close. A single star before a bracket is a note, as in “姓名*（必填）”.
 */
class EditorTokenizer extends Tokenizer {
  override emStrong(source: string, written: string, previous = '') {
    // This runs at every sign, and would mask the whole paragraph each time.
    if (!source.startsWith('*')) return super.emStrong(source, written, previous);
    if (/^\*\d/.test(source) && /\d$/.test(previous)) return undefined;
    const masked = written.replace(TIMES, 'x');
    if (!source.startsWith('**') || !EAST_ASIAN.test(masked)) return super.emStrong(source, masked, previous);
    const [, next = ''] = /^\*+([^\s*])/u.exec(source) ?? [];
    const isBeside = next !== '' && EAST_ASIAN.test(previous + next);
    const plain = masked.replace(SIGN_BESIDE_STARS, (sign, before = '', after = '') =>
      EAST_ASIAN.test(before + sign + after) ? 'a'.repeat(sign.length) : sign,
    );
    return super.emStrong(source, plain, isBeside ? '' : previous);
  }

  /** Where no space follows, the rest of the sentence would belong to the address. */
  override url(source: string) {
    if (source.startsWith('-')) return undefined;
    const link = super.url(source);
    const [address = ''] = link?.raw.split(ADDRESS_END, 1) ?? [];
    return link?.raw === address ? link : super.url(address);
  }

  /** In Hebrew, a hyphen joins the word for “to” to a mail address, which begins after it. */
  override inlineText(source: string) {
    return super.inlineText(/^-+(?=\w[\w.+-]*@)/.exec(source)?.[0] ?? source);
  }
}

export interface MarkdownTokenizer {
  defaults: MarkedOptions;
  Lexer: new (options?: MarkedOptions) => Lexer;
  lexer(text: string): Token[];
  use(...extensions: MarkedExtension[]): void;
}

/** What interrupts a paragraph is within it. Searching all that follows as well would make long texts slow to save. */
function firstParagraphOf(text: string): string {
  const end = text.indexOf('\n\n');
  return end < 0 ? text : text.slice(0, end);
}

/** For one editor alone, so that its additions to the language don't reach other readers of markdown. */
export function createEditorMarkdownTokenizer(): MarkdownTokenizer {
  const own: Required<Pick<Extensions, 'block' | 'inline' | 'startBlock' | 'startInline'>> = {
    block: [],
    inline: [],
    startBlock: [],
    startInline: [],
  };
  const defaults: MarkedOptions = {
    ...getDefaults(),
    extensions: { ...own, childTokens: {}, renderers: {} },
  };

  class EditorLexer extends Lexer {
    #depth = 0;

    constructor(options?: MarkedOptions) {
      // The library would keep one tokenizer in the options, which then belongs to the lexer that was made last.
      super({ ...(options ?? defaults), tokenizer: new EditorTokenizer() });
    }

    override inlineTokens(source: string, tokens: Token[] = []): Token[] {
      this.#depth++;
      try {
        super.inlineTokens(source, tokens);
      } finally {
        this.#depth--;
      }
      for (const [index, token] of tokens.entries())
        if (this.#depth > 0 && (token as PlainInsideMarks).textInsideMarks)
          tokens[index] = { type: 'text', raw: token.raw, text: token.raw, escaped: false };
        else if (token.type === 'text') {
          const text = withNamedSigns((token as Tokens.Text).text);
          token.text = tokens[index - 1]?.raw === '<sup>' ? superscriptText(text) : text;
        } else if (token.type === 'link')
          for (const inner of token.tokens ?? [])
            if (inner.type === 'image') Object.assign(inner, { linkHref: (token as Tokens.Link).href });
      // The lexer keeps this very list, so it is changed in place.
      tokens.splice(0, tokens.length, ...tokens.filter((token) => !isIdleTag(token)));
      return tokens;
    }
  }

  return {
    defaults,
    Lexer: EditorLexer,
    lexer: (text) => new EditorLexer().lex(text),
    use(...added) {
      for (const extension of added.flatMap(tokenizersOf)) {
        const { level, start, tokenizer } = extension;
        own[level].unshift(tokenizer);
        if (!start) continue;
        if (level === 'inline') own.startInline.push(start);
        else
          own.startBlock.push(function (text) {
            return start.call(this, firstParagraphOf(text));
          });
      }
    },
  };
}

/** The library would take a footnote of one word for a link's target, and hide it. */
export const footnotes: MarkedExtension = {
  extensions: [
    {
      name: 'footnote',
      level: 'block',
      start: (text) => /^ {0,3}\[\^/m.exec(text)?.index,
      tokenizer(text) {
        const raw = /^ {0,3}\[\^[^\]\n]+\]:[^\n]*(?:\n[ \t]*[^\s[][^\n]*)*/.exec(text)?.[0];
        if (raw === undefined) return undefined;
        const tokens: Token[] = [];
        this.lexer.inline(raw.trim(), tokens);
        return { type: 'paragraph', raw, text: raw, tokens };
      },
    },
  ],
};

function tokenizersOf(extension: MarkedExtension): TokenizerExtension[] {
  const { extensions, ...others } = extension;
  const isPure = (one: object): one is TokenizerExtension => 'tokenizer' in one && !('renderer' in one);
  if (!extensions || Object.keys(others).length > 0 || !extensions.every(isPure))
    throw new TypeError('A document’s markdown takes only tokenizer extensions.');
  return extensions as TokenizerExtension[];
}
