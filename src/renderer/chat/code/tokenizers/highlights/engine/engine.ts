import { createHighlighterCoreSync, type LanguageRegistration } from 'shiki/core';
import { createJavaScriptRegexEngine } from 'shiki/engine/javascript';
import { EncodedTokenMetadata, INITIAL, type StateStack } from 'shiki/textmate';
import type { LexedToken } from '../categories.ts';
import type { Lexer } from '../sliceLexer.ts';
import { categoryOfColour, categoryTheme } from './categoryTheme.ts';
import { createLexer, type LineGrammar } from './lexer.ts';
import { tlaGrammar } from './tlaGrammar.ts';

/** Runs in the worker, and in a page only for code that is to be coloured during render. */
export interface Engine {
  addGrammars(grammars: LanguageRegistration[]): void;
  /** Gives the lexer of a language whose grammars have been added. */
  lexerFor(language: string): Lexer;
}

export function createEngine(): Engine {
  const highlighter = createHighlighterCoreSync({
    engine: createJavaScriptRegexEngine({ forgiving: true }),
    themes: [categoryTheme],
    langs: [],
  });
  const { colorMap } = highlighter.setTheme(categoryTheme.name);

  const grammarOf = (language: string): LineGrammar<StateStack> => ({
    initial: INITIAL,
    lexLine(text, state) {
      const { tokens: pairs, ruleStack } = highlighter.getLanguage(language).tokenizeLine2(text, state);
      const tokens: LexedToken[] = [];
      for (let index = 0; index < pairs.length; index += 2) {
        const content = text.slice(pairs[index], pairs[index + 2]);
        const metadata = pairs[index + 1] ?? 0;
        const category = categoryOfColour(colorMap[EncodedTokenMetadata.getForeground(metadata)]);
        const fontStyle = EncodedTokenMetadata.getFontStyle(metadata);
        const last = tokens.at(-1);
        // The grammar splits a document type like a tag, but `refineDoctypes` needs the declaration whole.
        if (category === 'tag-doctype' && last?.category === category) last.content += content;
        else if (content) tokens.push({ content, category, fontStyle });
      }
      return { tokens, state: ruleStack };
    },
  });

  return {
    addGrammars: (grammars) => highlighter.loadLanguageSync(grammars),
    lexerFor: (language) =>
      language === 'tlaplus' ? createLexer(language, tlaGrammar) : createLexer(language, grammarOf(language)),
  };
}
