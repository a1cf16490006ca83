import type { Catalog, MessageValues } from './compiledMessage.ts';
import { type RenderedPart, renderParts } from './renderMessage.ts';
import { reportOnce } from './reportOnce.ts';

/** The texts of one language, for the pages, the host and what they share. */
export interface Texts {
  /** The language of the texts. Dates and numbers beside them go by it too. */
  locale: string;
  say(id: string, values?: MessageValues): string;
}

/** Also gives the parts of a text, for views that put elements into it. */
export interface RichTexts extends Texts {
  partsOf(id: string, values?: MessageValues): RenderedPart[];
}

/** The first catalog gives the language. What it lacks comes from the next, in that one's language. */
export function createTexts(catalogs: readonly [Catalog, ...Catalog[]]): RichTexts {
  const { locale } = catalogs[0];
  const partsOf = (id: string, values: MessageValues = {}) => {
    const catalog = catalogs.find(({ messages }) => Object.hasOwn(messages, id));
    if (catalog !== catalogs[0]) reportOnce(`The texts in "${locale}" lack the message "${id}"`);
    const message = catalog?.messages[id];
    return catalog && message ? renderParts(message, values, catalog.locale) : [{ text: id, isOurs: false }];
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
