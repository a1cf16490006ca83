import type { Catalog, CompiledMessage } from './compiledMessage.ts';

const messages: Record<string, CompiledMessage> = {};

/** The English texts of all that a page has loaded so far. */
export const pageTexts: Catalog = { locale: 'en', messages };

/** The build puts a call of this into each `messages.ts` that a page loads. */
export const addPageTexts = (more: Catalog['messages']): void => void Object.assign(messages, more);
