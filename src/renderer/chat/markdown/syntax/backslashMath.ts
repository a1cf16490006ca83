import type { Code, Construct, Extension, State, Token, TokenizeContext } from 'micromark-util-types';

declare module 'micromark-util-types' {
  interface TokenTypeMap {
    mathText: 'mathText';
    mathTextData: 'mathTextData';
    mathTextSequence: 'mathTextSequence';
  }
}

const BACKSLASH = 92;
const SPACE = 32;

/** The tokenizer gives line endings the codes below that of a tab. */
const isLineEnding = (code: Code) => code !== null && code < -2;

/** Inline math between a backslash with `opening` and a backslash with `closing`, in the tokens of dollar math. */
function mathBetween(
  opening: string,
  closing: string,
  mayStart: (context: TokenizeContext) => boolean,
): Construct {
  return {
    name: 'mathText',
    tokenize(effects, ok, nok) {
      let sequence: Token;

      const start: State = (code) => {
        if (!mayStart(this)) return nok(code);
        effects.enter('mathText');
        effects.enter('mathTextSequence');
        effects.consume(code);
        return afterFirstBackslash;
      };
      const afterFirstBackslash: State = (code) => {
        if (code !== opening.charCodeAt(0)) return nok(code);
        effects.consume(code);
        effects.exit('mathTextSequence');
        return between;
      };
      const between: State = (code) => {
        if (code === null) return nok(code);
        if (code === BACKSLASH) {
          sequence = effects.enter('mathTextSequence');
          effects.consume(code);
          return afterBackslash;
        }
        if (!isLineEnding(code)) {
          effects.enter('mathTextData');
          effects.consume(code);
          return data;
        }
        effects.enter('lineEnding');
        effects.consume(code);
        effects.exit('lineEnding');
        return between;
      };
      // Blanks stay in the data: the tree is built from the data tokens alone.
      const data: State = (code) => {
        if (code === null || code === BACKSLASH || isLineEnding(code)) {
          effects.exit('mathTextData');
          return between(code);
        }
        effects.consume(code);
        return data;
      };
      const afterBackslash: State = (code) => {
        if (code !== closing.charCodeAt(0)) {
          sequence.type = 'mathTextData';
          return data(code);
        }
        effects.consume(code);
        effects.exit('mathTextSequence');
        effects.exit('mathText');
        return ok;
      };
      return start;
    },
  };
}

/** Within a link's label, or right after a word as in "list\[0\]", the bracket is only escaped. */
function bracketMayStart({ events, previous }: TokenizeContext): boolean {
  if (previous !== null && previous > SPACE && /\w/.test(String.fromCharCode(previous))) return false;
  const [, label] = events.findLast(([, { type }]) => /^label(?:Link|Image|End)$/.test(type)) ?? [];
  return label === undefined || label.type === 'labelEnd' || label._balanced === true;
}

export const backslashMath: Extension = {
  text: { [BACKSLASH]: [mathBetween('(', ')', () => true), mathBetween('[', ']', bracketMayStart)] },
};
