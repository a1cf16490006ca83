import { isBlank, isKeyword, type LexedLine, type LexedToken, recolour } from '../categories.ts';

/** A token with text, and its place among the line's brackets. */
interface Word {
  token: LexedToken;
  text: string;
  /** Depth of the brackets before the token. */
  depth: number;
  depthAfter: number;
}

const declaresConstant = (token: LexedToken) => isKeyword(token) && token.content.trim() === 'const';
const isBracket = ({ category }: LexedToken) => category === 'punctuation-bracket';
const isAssignment = ({ token, text }: Word) => token.category === 'operator' && /^=(?![=>])/.test(text);

const fitsPattern = ({ token, text }: Word) =>
  text === '...' || ['variable', 'property', 'punctuation-delimiter'].includes(token.category);

function wordsOf(line: LexedLine): Word[] {
  let depthAfter = 0;
  return line
    .filter((token) => !isBlank(token))
    .map((token) => {
      const depth = depthAfter;
      if (isBracket(token))
        depthAfter +=
          token.content.replace(/[^([{]/g, '').length - token.content.replace(/[^)\]}]/g, '').length;
      return { token, text: token.content.trim(), depth, depthAfter };
    });
}

/** The words after the name, up to the `;` or `,` that ends its declaration. */
function statementAfter(words: readonly Word[], name: number): Word[] {
  const depth = words[name]?.depth ?? 0;
  const rest = words.slice(name + 1);
  const end = rest.findIndex(
    (word) => word.depth < depth || (word.depth === depth && /^[;,]$/.test(word.text)),
  );
  return end === -1 ? rest : rest.slice(0, end);
}

function isBoundToFunction(words: readonly Word[], name: number): boolean {
  const statement = statementAfter(words, name);
  const isOutermost = (word: Word) => word.depth === words[name]?.depth;
  const at = statement.findIndex((word) => isOutermost(word) && isAssignment(word));
  const [assignment, operand, ...rest] = at === -1 ? [] : statement.slice(at);
  if (assignment?.text.slice(1).trimStart().startsWith('<')) return true;
  if (!operand) return false;
  if (/^(?:<|Function)/.test(operand.text) || operand.token.category === 'variable-parameter') return true;
  if (isKeyword(operand.token)) return /^(?:function|async)\b/.test(operand.text);
  if (!operand.text.startsWith('(')) return false;
  return (
    rest.some((word) => isOutermost(word) && word.text === '=>') ||
    (rest.at(-1) ?? operand).text.endsWith('(')
  );
}

/** The names that the word at `start` declares: itself, or those of the pattern that it opens. */
function namesDeclaredAt(words: readonly Word[], start: number): Word[] {
  const first = words[start];
  if (first?.token.category === 'variable') return isBoundToFunction(words, start) ? [] : [first];
  if (first?.text !== '[' && first?.text !== '{') return [];
  const end = words.findIndex((word, index) => index > start && !fitsPattern(word));
  if (words[end]?.text !== (first.text === '[' ? ']' : '}')) return [];
  return words.slice(start, end).filter((word) => word.token.category === 'variable');
}

/** Names declared with `const` are constants, unless they stand for a function. */
export function refineDeclaredConstants(line: LexedLine): LexedLine {
  if (!line.some(declaresConstant)) return line;
  const words = wordsOf(line);
  const constants = new Set<LexedToken>();
  const declareAt = (start: number) =>
    namesDeclaredAt(words, start).forEach(({ token }) => constants.add(token));
  let openDepths: number[] = [];

  for (const [index, { token, text, depth, depthAfter }] of words.entries()) {
    const isInDeclaration = openDepths.at(-1) === depth;
    if (declaresConstant(token) && words[index - 1]?.text !== 'as') {
      if (!isInDeclaration) openDepths.push(depth);
      declareAt(index + 1);
    } else if (text === ',' && isInDeclaration) declareAt(index + 1);
    else if (text === ';' && isInDeclaration) openDepths.pop();
    else if (isBracket(token)) openDepths = openDepths.filter((open) => open <= depthAfter);
  }
  if (constants.size === 0) return line;
  return line.map((token) => (constants.has(token) ? recolour(token, 'constant') : token));
}
