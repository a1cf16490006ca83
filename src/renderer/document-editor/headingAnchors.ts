import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

// ASCII punctuation but the hyphen and the underscore, and what Chinese and Japanese use in its place.
const PUNCTUATION =
  /[!-,./:-@[-^`{-~。，、；：？！…—·ˉ¨‘’“”々～‖∶＂＇｀｜〃〔〕〈〉《》「」『』．〖〗【】（）［］｛｝]/g;

/** The part after the "#" by which a link names a heading. */
export const headingSlug = (heading: string): string =>
  encodeURI(
    heading
      .trim()
      .toLowerCase()
      .replace(/\s+/g, '-')
      .replace(PUNCTUATION, '')
      .replace(/^-+|-+$/g, ''),
  );

/** Links are mostly written without the encoding, and browsers take both. */
function decoded(name: string): string {
  try {
    return decodeURIComponent(name).normalize();
  } catch {
    return name;
  }
}

/** Where the first heading with this name stands. */
function headingAt(view: EditorView, name: string): Element | null {
  const wanted = decoded(name);
  let found: Element | null = null;
  view.state.doc.descendants((node, position) => {
    if (found || node.type.name !== 'heading' || decoded(headingSlug(node.textContent)) !== wanted)
      return !found;
    const element = view.nodeDOM(position);
    found = element instanceof Element ? element : null;
    return false;
  });
  return found;
}

/** True for every link to a heading, also one that leads nowhere: the page itself has no such place. */
function scrollToHeadingAnchor(view: EditorView, event: MouseEvent): boolean {
  const { target } = event;
  if (!(target instanceof Element)) return false;
  const href =
    target.closest('a[href]')?.getAttribute('href') ??
    target.closest('[data-href]')?.getAttribute('data-href');
  if (!href?.startsWith('#')) return false;
  headingAt(view, href.slice(1))?.scrollIntoView({ block: 'start', inline: 'nearest' });
  event.preventDefault();
  event.stopPropagation();
  return true;
}

/** Comes before what opens other links. */
export const HeadingAnchors = Extension.create({
  name: 'headingAnchors',
  priority: 1000,
  addProseMirrorPlugins: () => [new Plugin({ props: { handleDOMEvents: { click: scrollToHeadingAnchor } } })],
});
