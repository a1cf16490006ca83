import type { HtmlTagDescriptor, Plugin, Rollup } from 'vite';

/**
 * Lets a document load at once what its first script only imports later. That script then needn't wait for it, and the
 * document isn't complete without it.
 */
export function loadAlong(document: string): Plugin {
  return {
    name: 'load-along',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {}, chunk, path }) {
        if (!chunk || !path.endsWith(document)) return [];
        const first = filesOf(bundle, [chunk.fileName]);
        const later = filesOf(bundle, chunk.dynamicImports).difference(first);
        return Array.from(later, (file) => tagOf(file, chunk.dynamicImports.includes(file)));
      },
    },
  };
}

function tagOf(file: string, isEntry: boolean): HtmlTagDescriptor {
  const address = `/${file}`;
  if (isEntry)
    return { tag: 'script', attrs: { type: 'module', crossorigin: true, src: address }, injectTo: 'head' };
  const rel = file.endsWith('.css') ? 'stylesheet' : 'modulepreload';
  return { tag: 'link', attrs: { rel, crossorigin: true, href: address }, injectTo: 'head' };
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
