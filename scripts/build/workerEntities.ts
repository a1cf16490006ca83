import type { Plugin } from 'vite';

const library = 'decode-named-character-reference';

/** The markdown parser asks the document what "&hearts;" means. A worker has none, so there it gets the list. */
export const workerEntities = (): Plugin => ({
  name: 'worker-entities',
  enforce: 'pre',
  async resolveId(source, importer, options) {
    if (source !== library) return null;
    const resolved = await this.resolve(source, importer, { ...options, skipSelf: true });
    return resolved && { ...resolved, id: resolved.id.replace('index.dom.js', 'index.js') };
  },
});
