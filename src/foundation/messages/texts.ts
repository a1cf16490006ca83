import type { Catalog, MessageValues } from './compiledMessage.ts';
import { type RenderedPart, renderParts } from './renderMessage.ts';
import { reportOnce } from './reportOnce.ts';

/** The texts of one language, for the pages, the host and what they share. */
export interface Texts {
  /** The language that was chosen. Dates and numbers go by it, also beside a text that isn't translated. */
  locale: string;
  say(id: string, values?: MessageValues): string;
}

/** Also gives the parts of a text, for views that put elements into it. */
export interface RichTexts extends Texts {
  partsOf(id: string, values?: MessageValues): RenderedPart[];
}

/** The first catalog gives the language. What it lacks comes from the next, with that one's plural rules. */
export function createTexts(catalogs: readonly [Catalog, ...Catalog[]]): RichTexts {
  const { locale } = catalogs[0];
  const partsOf = (id: string, values: MessageValues = {}) => {
    const catalog = catalogs.find(({ messages }) => Object.hasOwn(messages, id));
    if (!catalog) reportOnce(`No catalog has the message "${id}"`);
    const message = catalog?.messages[id];
    return catalog && message
      ? renderParts(message, values, { words: catalog.locale, figures: locale })
      : [{ text: id, isOurs: false }];
  };
  return {
    locale,
    partsOf,
    say: (id, values) =>
      partsOf(id, values)
        .map(({ text }) => text)
        .join(''),
  };
}
