import { EMPHASIS, LOWERED, RAISED, type Run, SHIFTS } from './runs.ts';

export type FormulaPart = Pick<Run, 'text' | 'style'>;

const LETTERS: Record<string, string> = {
  alpha: 'α',
  beta: 'β',
  gamma: 'γ',
  delta: 'δ',
  epsilon: 'ε',
  varepsilon: 'ε',
  zeta: 'ζ',
  eta: 'η',
  theta: 'θ',
  iota: 'ι',
  kappa: 'κ',
  lambda: 'λ',
  mu: 'μ',
  nu: 'ν',
  xi: 'ξ',
  pi: 'π',
  rho: 'ρ',
  sigma: 'σ',
  tau: 'τ',
  phi: 'φ',
  varphi: 'φ',
  chi: 'χ',
  psi: 'ψ',
  omega: 'ω',
};

const SIGNS: Record<string, string> = {
  Gamma: 'Γ',
  Delta: 'Δ',
  Theta: 'Θ',
  Lambda: 'Λ',
  Pi: 'Π',
  Sigma: 'Σ',
  Phi: 'Φ',
  Psi: 'Ψ',
  Omega: 'Ω',
  infty: '∞',
  partial: '∂',
  nabla: '∇',
  sum: '∑',
  prod: '∏',
  int: '∫',
  neg: '¬',
  forall: '∀',
  exists: '∃',
  emptyset: '∅',
  prime: '′',
  circ: '°',
  ldots: '…',
  dots: '…',
  cdots: '⋯',
  langle: '⟨',
  rangle: '⟩',
};

/** They have a little room on both sides. */
const RELATIONS: Record<string, string> = {
  '=': '=',
  '<': '<',
  '>': '>',
  '+': '+',
  '-': '−',
  times: '×',
  cdot: '·',
  div: '÷',
  pm: '±',
  le: '≤',
  leq: '≤',
  ge: '≥',
  geq: '≥',
  ne: '≠',
  neq: '≠',
  approx: '≈',
  equiv: '≡',
  sim: '∼',
  propto: '∝',
  in: '∈',
  notin: '∉',
  subset: '⊂',
  subseteq: '⊆',
  cup: '∪',
  cap: '∩',
  land: '∧',
  lor: '∨',
  to: '→',
  rightarrow: '→',
  leftarrow: '←',
  Rightarrow: '⇒',
  implies: '⇒',
  iff: '⇔',
};

const THIN_SPACE = '\u2009';
const SPACES = new Set([',', ';', ':', ' ', 'quad', 'qquad']);
const UNSEEN = new Set(['left', 'right', '!', 'displaystyle', 'big', 'Big', 'limits']);
const UPRIGHT = new Set(['text', 'mathrm', 'mathbf', 'mathbb', 'mathcal', 'operatorname', 'textrm']);
/** A line has no room for them. */
const ACCENTS = new Set(['hat', 'bar', 'vec', 'tilde', 'overline']);
const TOKEN = /\\([a-z]+|.)|([\s\S])/giu;

/** Sets a formula on one line: signs in place of their names, powers raised, fractions with a stroke. */
export function formulaPartsOf(source: string): FormulaPart[] {
  const tokens = Array.from(source.matchAll(TOKEN), ([, name, character]) => ({ name, character }));
  const parts: FormulaPart[] = [];
  let at = 0;

  function add(text: string, style: number) {
    const last = parts.at(-1);
    if (last?.style === style) last.text += text;
    else if (text !== '') parts.push({ text, style });
  }
  const skipBlanks = () => {
    while (tokens[at]?.character?.trim() === '') at++;
  };
  /** The next sign, or everything in the braces that follow. */
  function argument(style: number, isUpright = false) {
    skipBlanks();
    if (tokens[at]?.character !== '{') return step(style, isUpright);
    at++;
    while (at < tokens.length && tokens[at]?.character !== '}') step(style, isUpright);
    at++;
  }
  /** In brackets where it is more than one sign. */
  function enclosed(style: number) {
    const from = at;
    let depth = 0;
    let end = at;
    do {
      const character = tokens[end++]?.character;
      depth += character === '{' ? 1 : character === '}' ? -1 : 0;
    } while (depth > 0 && end < tokens.length);
    const isLong = end - from > 3;
    if (isLong) add('(', style);
    argument(style);
    if (isLong) add(')', style);
  }
  function step(style: number, isUpright: boolean) {
    const { name, character = '' } = tokens[at++] ?? {};
    const sign = name ?? character;
    const isFirst = parts.length === 0;
    if (character === '^' || character === '_')
      argument((style & ~SHIFTS) | (character === '^' ? RAISED : LOWERED), isUpright);
    else if (isUpright && name === undefined) add(character, style);
    else if (Object.hasOwn(RELATIONS, sign) && (name === undefined) === /\W/.test(sign)) {
      const gap = isFirst || style & SHIFTS ? '' : THIN_SPACE;
      add(gap + RELATIONS[sign] + gap, style);
    } else if (name === undefined) {
      if (character.trim() !== '' && character !== '{' && character !== '}')
        add(character, /\p{L}/u.test(character) ? style | EMPHASIS : style);
    } else if (name === 'frac' || name === 'dfrac' || name === 'tfrac') {
      enclosed(style);
      add('∕', style);
      enclosed(style);
    } else if (name === 'sqrt') {
      add('√', style);
      enclosed(style);
    } else if (UPRIGHT.has(name)) argument(style, true);
    else if (ACCENTS.has(name)) argument(style, isUpright);
    else if (Object.hasOwn(LETTERS, name)) add(LETTERS[name] ?? '', style | EMPHASIS);
    else if (Object.hasOwn(SIGNS, name)) add(SIGNS[name] ?? '', style);
    else if (SPACES.has(name)) add(' ', style);
    // The names of functions, such as "sin", stand as they are.
    else if (!UNSEEN.has(name)) add(name, style);
  }
  while (at < tokens.length) step(0, false);
  return parts;
}
