import { textStart } from '../../foundation/plain-text/textStart.ts';
import { entityProblemOf, foundIn, hiddenProblemOf, siteNamedIn } from '../checks/cardText.ts';
import { type Need, StrictReader } from '../checks/strictReader.ts';

/** The card shows the real site; a text that names one could pass the order off as another merchant's. */
export type SitePolicy = 'refuse' | 'allow';

interface PlainTextRules {
  advice?: string;
  /** Symbols that pass in this field. */
  symbols?: string;
  sites?: SitePolicy;
}

const SYMBOL = /[*_~`#[\]<>|\\{}^\p{So}]/gu;
/** Usual in the names of products, and not markdown within a line. */
const DISPLAY_SYMBOLS = '#|®©°';

const stripSymbols = (text: string) =>
  text
    .replace(SYMBOL, (symbol) => (DISPLAY_SYMBOLS.includes(symbol) ? symbol : ''))
    // Left over from an emoji.
    .replaceAll('\ufe0f', '')
    .replace(/\s+/g, ' ')
    .trim();

const cutTo = (text: string, max: number) => (text.length <= max ? text : `${textStart(text, max - 1)}…`);

/** The texts of an order, which the user reads before paying. */
export class OrderTextReader extends StrictReader {
  plainTextAfterNfkc(label: string, value: unknown, max: number, need: Need, rules: PlainTextRules = {}) {
    const { advice = 'send plain words without it', symbols = '', sites = 'refuse' } = rules;
    const text = this.text(label, value, max, need);
    if (text === undefined || !this.strict) return text;
    const tokens = foundIn(
      text.replace(SYMBOL, (symbol) => (symbols.includes(symbol) ? '' : symbol)),
      SYMBOL,
    );
    const site = sites === 'refuse' && siteNamedIn(text);
    const problems = [
      ...(tokens ? [`${label} must be plain words with no markdown or symbols; drop ${tokens}.`] : []),
      ...entityProblemOf(label, text),
      ...hiddenProblemOf(label, text),
      ...(site ? [`${label} names a site (${site}); ${advice}. The card shows the site itself.`] : []),
    ];
    return problems.length === 0 ? text : this.refuse(...problems);
  }

  /** Look-alike forms are folded first, so that they can't slip past the rules. */
  plainText(label: string, value: unknown, max: number, need: Need, rules?: PlainTextRules) {
    const folded = this.strict && typeof value === 'string' ? value.normalize('NFKC') : value;
    return this.plainTextAfterNfkc(label, folded, max, need, rules);
  }

  /** Copied from a checkout page, so the Bot isn't to blame for its decoration or its length. */
  displayText(label: string, value: unknown, max: number, need: Need, sites?: SitePolicy) {
    if (!this.strict || typeof value !== 'string') return this.plainText(label, value, max, need);
    const stripped = stripSymbols(value.normalize('NFKC'));
    if (stripped === '' && value.trim() !== '' && need === 'required')
      return this.refuse(`${label} has only markdown or symbols; send the words the checkout shows.`);
    return this.plainTextAfterNfkc(label, cutTo(stripped, max), max, need, {
      symbols: DISPLAY_SYMBOLS,
      sites,
    });
  }
}
