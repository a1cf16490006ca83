import type { CompiledMessage, MessageValues } from './compiledMessage.ts';

/** One part of a rendered message. Only the catalog's own words can hold tags: a name with a "<" is just a name. */
export interface RenderedPart {
  text: string;
  isOurs: boolean;
}

export function renderParts(
  message: CompiledMessage,
  values: MessageValues,
  locales: { words: string; figures: string },
): RenderedPart[] {
  const parts: RenderedPart[] = [];
  const walk = (tokens: CompiledMessage, count: string | null) => {
    for (const token of tokens) {
      if (typeof token === 'string') {
        const isCount = token === '#' && count !== null;
        parts.push(isCount ? { text: count, isOurs: false } : { text: token, isOurs: true });
        continue;
      }
      const value = Object.hasOwn(values, token[0]) ? values[token[0]] : undefined;
      if (token.length === 1) {
        parts.push({ text: String(value ?? ''), isOurs: false });
        continue;
      }
      const [, kind, forms] = token;
      if (kind === 'select') {
        walk(pickForm(forms, String(value)), count);
      } else {
        const number = Number(value);
        const form = pickForm(forms, String(number), pluralRulesOf(locales.words).select(number));
        walk(form, numberFormatOf(locales.figures).format(number));
      }
    }
  };
  walk(message, null);
  return parts;
}

function pickForm(forms: Readonly<Record<string, CompiledMessage>>, ...keys: string[]): CompiledMessage {
  const key = keys.find((candidate) => Object.hasOwn(forms, candidate)) ?? 'other';
  return forms[key] ?? [];
}

/** Making these takes far longer than using them. */
function perLocale<T>(create: (locale: string) => T): (locale: string) => T {
  const made = new Map<string, T>();
  return (locale) => {
    const known = made.get(locale) ?? create(locale);
    made.set(locale, known);
    return known;
  };
}
const pluralRulesOf = perLocale((locale) => new Intl.PluralRules(locale));
const numberFormatOf = perLocale((locale) => new Intl.NumberFormat(locale));
