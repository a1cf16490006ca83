/** For `host` or `commerce-kit`: the English texts, compiled by the build from every folder's `messages.ts`. */
declare module 'messages:*' {
  const messages: import('./compiledMessage.ts').Catalog['messages'];
  export default messages;
}

/** The languages that pages speak. In all others they stay English. */
declare module 'languages:pages' {
  const tags: readonly string[];
  export default tags;
}

/**
 * For `host`, `pages` or `commerce-kit`: the functions that load the texts of each language that it can speak, by its
 * tag.
 */
declare module 'translations:*' {
  const loaders: import('./loadTexts.ts').TranslationLoaders;
  export default loaders;
}
