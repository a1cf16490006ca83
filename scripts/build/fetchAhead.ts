import type { HtmlTagDescriptor, Plugin, Rollup } from 'vite';

/**
 * Lets a document ask at once for the files that its first script loads later: they come while the script waits for its
 * first paint.
 */
export function fetchAhead(document: string): Plugin {
  return {
    name: 'fetch-ahead',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {}, chunk, path }) {
        if (!chunk || !path.endsWith(document)) return [];
        const first = filesOf(bundle, [chunk.fileName]);
        const later = filesOf(bundle, chunk.dynamicImports).difference(first);
        return Array.from(later, (file): HtmlTagDescriptor => {
          const isStyle = file.endsWith('.css');
          const rel = isStyle ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' };
          return { tag: 'link', attrs: { ...rel, crossorigin: true, href: `/${file}` }, injectTo: 'head' };
        });
      },
    },
  };
}

/** With all that they import, and their styles. */
function filesOf(bundle: Rollup.OutputBundle, names: readonly string[], found = new Set<string>()) {
  for (const name of names) {
    const file = bundle[name];
    if (file?.type !== 'chunk' || found.has(name)) continue;
    found.add(name);
    for (const style of file.viteMetadata?.importedCss ?? []) found.add(style);
    filesOf(bundle, file.imports, found);
  }
  return found;
}
